#pragma once

// The navigator calls this before it rebuilds the open screen, for example after a resize, so that its lists open at
// the same offsets again.
void saveScrollOffsetsForRebuild();
