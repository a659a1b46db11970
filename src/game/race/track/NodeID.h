#pragma once
#include "engine/core/EnumNames.h"

// The letters by which levels and races agree on places: where cars start, where the race ends, what stands there.
ENUM(NODE_ID, NONE, A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z, AA, BB, CC, DD, EE, FF, GG, HH,
    II, JJ, KK)
