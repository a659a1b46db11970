#pragma once
#include "game/race/takedowns/TakedownEvent.h"

namespace KovraEngine {
class DriftHandling;
}

// What is worth more than a plain shove: a blow out of a slide or in a well timed boost, a rare way to strike, a wreck that breaks at a
// wall or in traffic, and two at once. It fills the boost further, and is a moment to light it.
float SkillOfBlow(const KovraEngine::DriftHandling& by);  // 0 to 1
float SkillOf(const TakedownEvent& event);                // 0 to 1
