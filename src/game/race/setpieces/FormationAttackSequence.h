#pragma once
#include "core/RandomNorv.h"
#include "engine/core/Pointers.h"

namespace KovraEngine::Gameplay {

// Where the targets of one attack lie on the road. Each row lists places across it: 0 one edge, 1 the other.
struct FormationAttackFormation {
  std::vector<std::vector<float>> Rows;
  bool AllowColumnReversal = false, AllowColumnInversion = false;  // half of the time: the last first; mirrored
  FloatRange RowForwardSpacing{10, 10};                            // m
  float FormationWidth = 50;                                       // m, where the road doesn't tell its own
  int ProjectileCount() const {
    int count = 0;
    for (auto& row : Rows) count += int(row.size());
    return count;
  }
};

// How often and how hard an attacker strikes: one formation after the other, again and again.
struct FormationAttackSequence {
  std::vector<FormationAttackFormation> Formations;
  int Repeats = -1;  // after the first attack; below 0: for ever
  bool CanHarmPlayer = true;
  float InitialDelay = 0;                                         // s
  FloatRange AttackInterval{4, 10};                               // s between attacks
  int DiscardEveryNth = 0;                                        // 2: only every second target is fired at; 0: all
  FloatRange TargetLockTime{3, 4};                                // s that targets follow the road, from the first to the last
  float LaunchBufferTime = .1f, LaunchBufferTimeIncrement = .1f;  // s ahead of the player; more for each target
  bool OverrideDamageValues = false;                              // the attacker's own hold
  float DamageOverride = 100, DamageOverrideRadius = 10;
  float LeadDistance = 30;  // m ahead of the player
};
using FormationAttackSequences = std::vector<engine::Row<const FormationAttackSequence>>;

// Which sequences an attacker plays at each step of difficulty.
struct FormationAttackDifficultySequence {
  std::vector<FormationAttackSequences> Difficulties;
  std::vector<float> DifficultyIntervals{30, 60, 120, 240};  // s that each step lasts
  int MaxDifficultyIntervalIndex() const { return std::max(int(DifficultyIntervals.size()) - 1, 0); }
  float GetDifficultyInterval(int difficulty) const {
    return difficulty >= 0 && difficulty < int(DifficultyIntervals.size()) ? DifficultyIntervals[difficulty] : 0;
  }
  FormationAttackSequences GetAttackSequences(int difficulty) const {  // the groups are spread over the steps
    const float share = engine::InverseLerp(0, float(MaxDifficultyIntervalIndex()), float(difficulty));
    const int group = int(std::nearbyint(share * float(int(Difficulties.size()) - 1)));
    return group >= 0 && group < int(Difficulties.size()) ? Difficulties[group] : FormationAttackSequences();
  }
};

}  // namespace KovraEngine::Gameplay
