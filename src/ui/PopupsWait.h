#pragma once

// While the next scene is being built, popups that are opened for whatever scene runs wait for that one.
class PopupsWait {
public:
    PopupsWait();
    ~PopupsWait();
    PopupsWait(const PopupsWait&) = delete;
};
