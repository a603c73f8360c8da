#pragma once
#include <memory>
#include <string>

// What the player sees of requests. The toolkit gives the real one; this one shows nothing.
class NetFace {
public:
    virtual ~NetFace() = default;
    virtual std::shared_ptr<void> wait() { return {}; }  // a request starts, and ends with the last copy of this
    virtual void tip(const std::string&) {}              // a passing message
    virtual void sessionOver(const std::string&) {}      // an alert whose button leads back to the version check
    virtual void uncover() {}  // a request failed: whatever covers or locks the screen until its answer goes
};

void setNetFace(std::unique_ptr<NetFace> face);
