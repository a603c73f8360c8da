#pragma once
#include <memory>
#include <string>
#include <vector>

// Options for one run of the program, from the command line or from a test.
struct LaunchOptions {
    std::string dataFolder;               // The default is the user's own data folder.
    std::string assetsFolder = "assets";  // Nothing is written there.
    std::string serverUrlOverride;        // All requests go there. Without it, they go to the real servers.
    int windowWidth = 640, windowHeight = 960;
    bool isOffscreen = false;             // There is no window and no sound, and time passes with the frames.
    bool runsStandInServers = false;      // The stand-in servers run within the program.
    unsigned randomSeed = 0;              // 0 chooses a random seed.
    double startUnixSecondsOverride = 0;  // 0 is the real date.
};

// Owns everything that lives as long as one run of the program: services, and models, which a new login destroys. Each
// is created when it is first asked for. Each test creates its own context, so that nothing remains from the one
// before.
class Context {
public:
    explicit Context(LaunchOptions launchOptions = {});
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
        std::vector<std::unique_ptr<AnyHolder>> inCreationOrder;  // They are destroyed in reverse order.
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

// Returns the newest context that still exists.
Context& context();
