#pragma once
#include <string>
#include "engine/core/Pointers.h"

class ChainEventInfo;
class LiveEventInfo;

// Names and short descriptions of events, for cards and panels.
namespace EventTexts {
enum class View { Card, Panel };
std::string Name(const LiveEventInfo& event);
// Returns "Win the car" for a series, "White cloud - Easy" for a chain event; "" if there is none. If a chain event has only one
// chapter, its card says "White cloud - Challenge".
std::string Tagline(const LiveEventInfo& event, View view);
std::string Difficulty(const ChainEventInfo& chain);  // "Easy", for example: the difficulty of the event's current chapter
}  // namespace EventTexts
