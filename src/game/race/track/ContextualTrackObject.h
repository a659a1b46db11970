#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Scene.h"
#include "game/data/races/DRace.h"

namespace KovraEngine {

// Deactivates its object in certain race modes.
class ContextualTrackObject : public engine::Component {
 public:
  // Kinds of races, as in DRace::IsMode…(), not DGameMode. Bits, since a race can be of several kinds.
  ENUM_IN_CLASS(GameMode, Nothing = 0, Takedown = 1, Destruction = 2, AirTime = 4, Collection = 8, TimeTrial = 16, Catchup = 32,
      EndlessTakedown = 64, EndlessDistance = 128, TutorialRace = 256, Survival = 512, AIRace = 1024, GhostRace = 2048,
      Endless = 4096, WildcardRace = 8192)
  static constexpr int allModesButTimeTrials = ~int(GameMode::TimeTrial);
  static int GetGameModeMaskFromRace(Row<DRace> race);  // returns all kinds to which the race belongs

  int disableInModes = 0;                       // GameMode bits, such as int(GameMode::TimeTrial) | int(GameMode::Survival)
  bool GetActiveByRace(Row<DRace> race) const;  // returns false if the race is of a kind in disableInModes

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;  // decides once, in the first frame in which the race is known
};

}  // namespace KovraEngine
