#pragma once
#include "game/data/DData.h"

// Something that is counted over the player's whole life.
class DStatistic : public DData {};
