#pragma once
#include <memory>
#include <string>
#include <vector>

// What one run of the program is given: by the command line, or by a test.
struct LaunchOptions {
    std::string dataFolder;                     // writable folder; empty: the user's own
    std::string assetsFolder = "assets";        // read-only package
    std::string serversUrl;                     // one address for requests of every kind; empty: the real ones
    int windowWidth = 640, windowHeight = 960;  // of the window, in pixels
    bool isOffscreen = false;                   // no window, no sound device, a stepped clock
    bool usesStandInServers = false;            // stand-in servers inside the program
    unsigned randomSeed = 0;                    // of the random numbers; 0: another one each run
    double startUnixSeconds = 0;                // the date to start from, in seconds since 1970; 0: the real one
};

// Everything that lives as long as one run: services, and models that a new login forgets. Each is made when it is
// first asked for. Tests make a fresh context each, so nothing is left over from the one before.
class Context {
public:
    explicit Context(LaunchOptions options = {});
    ~Context();
    Context(const Context&) = delete;

    const LaunchOptions options;

    template <class T>
    T& service() {
        return static_cast<Holder<T>&>(getOrCreate(services_, typeIndex<T>(), &makeHolder<T>)).object;
    }
    template <class T>
    T& model() {
        return static_cast<Holder<T>&>(getOrCreate(models_, typeIndex<T>(), &makeHolder<T>)).object;
    }
    void destroyModels();

private:
    struct AnyHolder {
        virtual ~AnyHolder() = default;
    };
    template <class T>
    struct Holder : AnyHolder {
        T object;
    };
    struct ObjectStore {
        std::vector<AnyHolder*> byTypeIndex;
        std::vector<std::unique_ptr<AnyHolder>> inCreationOrder;  // the last one made goes first
        void clear();
    };
    template <class T>
    static std::unique_ptr<AnyHolder> makeHolder() {
        return std::make_unique<Holder<T>>();
    }
    template <class T>
    static std::size_t typeIndex() {
        static const std::size_t index = nextTypeIndex();
        return index;
    }
    static std::size_t nextTypeIndex();
    static AnyHolder& getOrCreate(ObjectStore& store, std::size_t index, std::unique_ptr<AnyHolder> (*createHolder)());

    Context* previousContext_;
    ObjectStore services_, models_;
};

// The context of this run: the newest one that lives.
Context& context();
