/*
 * Numbers the chat kinds from 1, World, to 5, Friend.
 */
#pragma once

enum class ChatKind { World = 1, Private, Guild, GameMaster, Friend };
