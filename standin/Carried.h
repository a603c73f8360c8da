#pragma once
#include <map>
#include <string>

#include "data/Value.h"

// The bags of the stand-in account. What was used up, sold or won since the servers started is gone from their lists,
// or in them; the answers in the files need not know.
class Carried {
public:
    Value amend(const std::string& name, const Value& asked, const Value& reply);

private:
    struct List {
        Value told, now;  // as the file has it, and as it is
    };
    void change(const std::string& bag, const Value& id, long long count);

    std::map<std::string, List> lists_;  // by the number of their bag
};
