#pragma once
#include <functional>
#include <memory>
#include <string>

#include "data/Price.h"
#include "data/Value.h"
#include "engine/List.h"
#include "net/Request.h"

class Scope;

// Why a request came to nothing.
struct Refusal {
    enum Why {
        Refused,    // the server said no
        NoNetwork,  // no way out
        NoAnswer,   // nobody listens there
        TimedOut,
        Cut,      // the connection broke
        Garbage,  // what came is no answer
    } why = Refused;
    int code = 0;      // of the error table, where the server names one
    std::string text;  // for the player: what happened and what to do; "" when there is nothing to say
    Value reply;       // of a server that said no
    Value fullBags;    // which is why: the player is asked about them, and it is tried again once there is room
};

// What becomes of a request: either `keep` and `then`, or `failed`, once. Everything may be left out.
struct Answer {
    std::function<void(const Value& reply)> keep;        // the player's things: also when the screen is gone
    std::function<void(const Value& reply)> then;        // what is shown: while the asking scope is there
    std::function<void(const Refusal& refusal)> failed;  // the same; the player has read the text already
    std::function<void()> doubtful;  // in its place when the answer got lost, and all may have been done
    Price price = {};                // what it takes: it is paid with the answer, unless that tells what is left
    bool quiet = false;              // in the background: nothing waits and nothing is said
    bool ownWords = false;           // `failed` tells the player itself
};

// For those who go on later with what a control has begun, as a question does with its yes: until then, and until what
// is sent then has its answer, that control takes no other touch.
class Begun {
public:
    Begun();
    void goOn(const std::function<void()>& what) const;

private:
    std::shared_ptr<void> hold_;
};

// What was refused because bags are full goes on with `again` once this has seen to it that there is room.
using MakeRoom = std::function<void(const Value& fullBags, std::function<void()> again)>;
void setMakeRoom(MakeRoom makeRoom);

// Sends a request of the catalogue. Unless it is quiet, the control that was touched is held until the answer.
void send(Scope& asking, const Request& request, List<Value::Entry> values = {}, Answer answer = {});

bool isStepOpen();  // something that may change what the player has is still without an answer

// For what no screen asks, but the player who is logged in: it ends when he leaves the game or logs in anew.
Scope& thisLogin();

struct Question {
    const Request& request;
    List<Value::Entry> values = {};
    Answer answer = {};
};

// What a page shows. Once the player has read why there is no answer, further tries go on in the background, also after
// a no, which may be another one soon, unless `refused` sees to that; and at once when he comes back to the page. Of a
// whole question `keep` and `then` are told.
void fetch(Scope& asking, const Request& request, List<Value::Entry> values,
           std::function<void(const Value& reply)> show, std::function<void()> refused = {});
void fetch(Scope& asking, const Question& question, std::function<void()> refused = {});
void fetchAgain();  // whatever waits for its next try: the player has come back

// The same question again and again, in the background: each time so many seconds after the answer before, also after a
// failed one. It ends with the scope, and stands still with its screen.
enum class Begin { Later, Now };
void poll(Scope& asking, double seconds, const Question& question, Begin begin = Begin::Later);

// Several at once. When the last that somebody waits for has ended, the answers come in the order of the list, then
// `done` with the replies; that of a failed one is empty. Quiet ones that take much longer are answered as they come.
// Where all are quiet each is, and `done` comes last.
void sendAll(Scope& asking, List<Question> questions, std::function<void(const List<Value>& replies)> done = {});
