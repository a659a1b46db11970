#pragma once
#include "game/data/DData.h"

// A fact about the player, such as the number of races in the last seven days. Not used yet.
class DStatistic : public DData {};
