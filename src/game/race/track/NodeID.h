#pragma once
#include "engine/core/EnumNames.h"

// Letters with which races refer to positions in levels: start positions, the finish, and objects.
ENUM(NODE_ID, NONE, A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z, AA, BB, CC, DD, EE, FF, GG, HH,
    II, JJ, KK)
