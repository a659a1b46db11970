#pragma once
#include <string>
#include "engine/core/Pointers.h"

class ChainEventInfo;
class LiveEventInfo;

// Names and short descriptions of events, for cards and panels.
namespace EventTexts {
std::string Name(const LiveEventInfo& event);
std::string Tagline(const LiveEventInfo& event);      // "" if there is none
std::string Difficulty(const ChainEventInfo& chain);  // of its chapter
// Such as "The docks - Hard". namesSingleChapter: if there is only one chapter, "Challenge" replaces the difficulty.
std::string ChainTagline(const LiveEventInfo& event, bool namesSingleChapter);
}  // namespace EventTexts
