#pragma once
#include "data/events/DLadder.h"

// A ladder that runs as an event.
class DLadderEvent : public DLadder {};
