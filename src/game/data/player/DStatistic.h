#pragma once
#include "game/data/DData.h"

// A value counted over the player's whole career.
class DStatistic : public DData {};
