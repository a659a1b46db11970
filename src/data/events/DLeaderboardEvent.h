#pragma once
#include "data/events/DChallenge.h"

// A challenge that runs as an event.
class DLeaderboardEvent : public DChallenge {};
