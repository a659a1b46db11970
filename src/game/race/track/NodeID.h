#pragma once
#include "engine/core/EnumNames.h"

// Letters by which a race chooses parts of its level: the start positions (SpawnID), the finish (EndID) and the story (StoryID). A
// story is a set of events and obstacles on the track, such as turrets. It can also have its own sequence of track pieces.
ENUM(NODE_ID, NONE, A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z, AA, BB, CC, DD, EE, FF, GG, HH,
    II, JJ, KK)
