#pragma once
#include "data/dialogue/DDialogue.h"

// A line of the story of a series.
class DSeriesDialogue : public DDialogue {};
