#pragma once
#include <algorithm>
#include <cmath>
#include <vector>
#include "core/Ranges.h"
#include "engine/core/Pointers.h"

namespace KovraEngine::Gameplay {

// The arrangement of an attack's targets on the road.
struct FormationAttackFormation {
  // The rows follow each other along the road. Each lists the positions of its targets across the road, from 0 at the left edge to
  // 1 at the right edge.
  std::vector<std::vector<float>> Rows;
  bool AllowColumnReversal = false;      // half of the attacks fire at the targets of each row in reverse order
  bool AllowColumnInversion = false;     // half of the attacks mirror the formation across the road
  FloatRange RowForwardSpacing{10, 10};  // m from one row to the next
  float FormationWidth = 50;             // m across the road; only used where the road's own width is unknown

  int ProjectileCount() const {
    int count = 0;
    for (const std::vector<float>& row : Rows) count += int(row.size());
    return count;
  }
};

// A series of attacks. Each attack uses the next formation of the list.
struct FormationAttackSequence {
  std::vector<FormationAttackFormation> Formations;

  // ---- the series
  int Repeats = -1;                  // number of attacks after the first; below 0: endless
  float InitialDelay = 0;            // s before the first attack
  FloatRange AttackInterval{4, 10};  // s between attacks

  // ---- the targets of an attack
  // Time in s for which targets move along the road before they are locked: shortest for the first target of a formation, longest
  // for the last.
  FloatRange TargetLockTime{3, 4};
  float LeadDistance = 30;  // m along the road from the player to the first row, until the targets are locked
  // Despite its name, fires only at every nth target, and discards the others. 0: fires at all of them, as always if a formation
  // has no more than two.
  int DiscardEveryNth = 0;

  // ---- the shots
  float LaunchBufferTime = .1f;  // time in s by which projectiles arrive before the player
  // Time in s that is added to LaunchBufferTime: once for the first target of a formation, twice for the second, and so on.
  float LaunchBufferTimeIncrement = .1f;
  bool CanHarmPlayer = true;
  bool OverrideDamageValues = false;  // replaces the attacker's own damage by the following two values
  float DamageOverride = 100;         // percent
  float DamageOverrideRadius = 10;    // m
};
using FormationAttackSequences = std::vector<engine::Row<const FormationAttackSequence>>;

// The sequences of an attacker that gets harder with time. The race passes through steps of difficulty. Each step uses one group of
// sequences; several steps can share a group.
struct FormationAttackDifficultySequence {
  std::vector<FormationAttackSequences> Difficulties;        // the groups, from easy to hard
  std::vector<float> DifficultyIntervals{30, 60, 120, 240};  // duration of each step in s

  int MaxDifficultyIntervalIndex() const { return std::max(int(DifficultyIntervals.size()) - 1, 0); }
  float GetDifficultyInterval(int step) const {  // s; 0 if there is no such step
    return step >= 0 && step < int(DifficultyIntervals.size()) ? DifficultyIntervals[step] : 0;
  }
  // Returns the group of a step. The groups are distributed evenly: of four steps, the first two use the first of two groups.
  FormationAttackSequences GetAttackSequences(int step) const {
    if (Difficulties.empty()) return {};
    const float progress = engine::InverseLerp(0, float(MaxDifficultyIntervalIndex()), float(step));
    const float lastGroup = float(Difficulties.size() - 1);
    return Difficulties[size_t(std::nearbyint(progress * lastGroup))];
  }
};

}  // namespace KovraEngine::Gameplay
