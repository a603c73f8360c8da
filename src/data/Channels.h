#pragma once

enum class CHAT_TYPE { world = 1, private_, guild, gm, friend_ };  // where one writes
