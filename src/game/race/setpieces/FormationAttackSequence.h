#pragma once
#include <algorithm>
#include <cmath>
#include <vector>
#include "core/Ranges.h"
#include "engine/core/Pointers.h"

namespace KovraEngine::Gameplay {

// The arrangement of an attack's targets on the road. Each row lists positions across the road, from 0 at the left edge to 1 at the
// right edge.
struct FormationAttackFormation {
  std::vector<std::vector<float>> Rows;
  bool AllowColumnReversal = false;      // half of the attacks fire at the targets of each row in reverse order
  bool AllowColumnInversion = false;     // half of the attacks mirror the formation across the road
  FloatRange RowForwardSpacing{10, 10};  // m
  float FormationWidth = 50;             // m, if the road's width is unknown
  int ProjectileCount() const {
    int count = 0;
    for (auto& row : Rows) count += int(row.size());
    return count;
  }
};

// A series of attacks. Each attack uses the next formation of the list.
struct FormationAttackSequence {
  std::vector<FormationAttackFormation> Formations;
  int Repeats = -1;  // number of repetitions after the first attack; below 0: endless
  bool CanHarmPlayer = true;
  float InitialDelay = 0;            // s
  FloatRange AttackInterval{4, 10};  // s between attacks
  int DiscardEveryNth = 0;           // despite its name, fires only at every nth target, and discards the others; 0: fires at all
  // Time in s for which targets move along the road before they are locked: shortest for the first target of a formation, longest
  // for the last.
  FloatRange TargetLockTime{3, 4};
  float LaunchBufferTime = .1f;  // time in s by which projectiles arrive before the player
  // Time in s that is added to LaunchBufferTime: once for the first target of a formation, twice for the second, and so on.
  float LaunchBufferTimeIncrement = .1f;
  bool OverrideDamageValues = false;  // false: the attacker's own values apply
  float DamageOverride = 100;         // percent
  float DamageOverrideRadius = 10;    // m
  float LeadDistance = 30;            // m ahead of the player
};
using FormationAttackSequences = std::vector<engine::Row<const FormationAttackSequence>>;

// The sequences of an attacker that gets harder with time. The race passes through steps of difficulty. Each step uses one group of
// sequences; several steps can share a group.
struct FormationAttackDifficultySequence {
  std::vector<FormationAttackSequences> Difficulties;        // the groups, from easy to hard
  std::vector<float> DifficultyIntervals{30, 60, 120, 240};  // duration of each step in s
  int MaxDifficultyIntervalIndex() const { return std::max(int(DifficultyIntervals.size()) - 1, 0); }
  float GetDifficultyInterval(int step) const {
    return step >= 0 && step < int(DifficultyIntervals.size()) ? DifficultyIntervals[step] : 0;
  }
  // Returns the group of a step. The groups are distributed evenly: of four steps, the first two use the first of two groups.
  FormationAttackSequences GetAttackSequences(int step) const {
    const float progress = engine::InverseLerp(0, float(MaxDifficultyIntervalIndex()), float(step));
    const int lastGroup = int(Difficulties.size()) - 1;
    const int group = int(std::nearbyint(progress * float(lastGroup)));
    return group >= 0 && group <= lastGroup ? Difficulties[group] : FormationAttackSequences();
  }
};

}  // namespace KovraEngine::Gameplay
