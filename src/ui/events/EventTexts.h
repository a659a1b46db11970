#pragma once
#include <string>

class ChainEventInfo;
class LiveEventInfo;

// Names and short descriptions of events, for cards and panels.
namespace EventTexts {
enum class View { Card, Panel };  // the card in the carousel, or the panel below it
std::string Name(const LiveEventInfo& event);
// Returns the line below the name; "" if there is none:
//   challenge          its kind, distance or takedowns
//   series             "Win the car"
//   community event    "takedowns"
//   chain event        "White cloud - Easy"; if it has only one chapter, its card says "White cloud - Challenge"
std::string Tagline(const LiveEventInfo& event, View view);
std::string Difficulty(const ChainEventInfo& chain);  // "Easy", for example: the difficulty of the event's current chapter
}  // namespace EventTexts
