#pragma once
#include <string>
#include "engine/core/Pointers.h"

class ChainEventInfo;
class LiveEventInfo;

// What events are called on their cards and panels.
namespace EventTexts {
std::string Name(const LiveEventInfo& event);
std::string Tagline(const LiveEventInfo& event);                                // "": what it is about isn't known
std::string Difficulty(const ChainEventInfo& chain);                            // of its chapter
std::string ChainTagline(const LiveEventInfo& event, bool namesSingleChapter);  // "The docks - Hard"
}  // namespace EventTexts
