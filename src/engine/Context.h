#pragma once
#include <memory>
#include <string>
#include <vector>

// What one run of the program is given: by the command line, or by a test.
struct Options {
    std::string data;               // writable folder; empty: the user's own
    std::string assets = "assets";  // read-only package
    std::string servers;            // one address for requests of every kind; empty: the real ones
    int width = 640, height = 960;  // of the window, in pixels
    bool offscreen = false;         // no window, no sound device, a stepped clock
    bool standin = false;           // stand-in servers inside the program
    unsigned seed = 0;              // of the random numbers; 0: another one each run
    double now = 0;                 // the date to start from, in seconds since 1970; 0: the real one
};

// Everything that lives as long as one run: services, and models that a new login forgets. Each is made when it is
// first asked for. Tests make a fresh context each, so nothing is left over from the one before.
class Context {
public:
    explicit Context(Options options = {});
    ~Context();
    Context(const Context&) = delete;

    const Options options;

    template <class T>
    T& service() {
        return static_cast<Held<T>&>(get(services_, slot<T>(), &make<T>)).thing;
    }
    template <class T>
    T& model() {
        return static_cast<Held<T>&>(get(models_, slot<T>(), &make<T>)).thing;
    }
    void forgetModels();

private:
    struct AnyHeld {
        virtual ~AnyHeld() = default;
    };
    template <class T>
    struct Held : AnyHeld {
        T thing;
    };
    struct Shelf {
        std::vector<AnyHeld*> bySlot;
        std::vector<std::unique_ptr<AnyHeld>> inOrder;  // the last one made goes first
        void clear();
    };
    template <class T>
    static std::unique_ptr<AnyHeld> make() {
        return std::make_unique<Held<T>>();
    }
    template <class T>
    static std::size_t slot() {
        static const std::size_t mine = nextSlot();
        return mine;
    }
    static std::size_t nextSlot();
    static AnyHeld& get(Shelf& shelf, std::size_t slot, std::unique_ptr<AnyHeld> (*make)());

    Context* outer_;
    Shelf services_, models_;
};

// The context of this run: the newest one that lives.
Context& context();
