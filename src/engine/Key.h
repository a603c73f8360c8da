#pragma once

// The keys that have a meaning in the game.
enum class Key {
    Back,
    Enter,
    Backspace,
    Delete,
    Left,
    Right,
    Up,
    Down,
    PageUp,
    PageDown,
    Home,
    End,
    Paste,
    SelectAll,
    Tab
};
