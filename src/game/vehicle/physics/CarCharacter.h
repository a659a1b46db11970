#pragma once
#include "game/data/cars/DCar.h"
#include "game/vehicle/physics/HandlingTuning.h"
#include "game/vehicle/physics/Slide.h"

namespace KovraEngine {

// What one feels of a kind of car as its driver, whatever it can do: only the player's has it. Some traits come on top that rivals'
// cars share: ForceTuning.h, HitTuning.h, TopGearOf.
struct CarCharacter {
  float wheel = 1;   // times as long as usual until a held key has its wheel over
  float late = 0;    // s until the nose follows the wheel, into a bend and out of it
  float turns = 1;   // how tightly, by what is usual
  float bites = 1;   // how firmly its tyres hold as it is steered, until it slides; by what is usual
  float pulls = 0;   // share by which it pulls harder than usual, from the start and out of bends
  float runs = 0;    // the same from 60 % of its top speed on
  float brakes = 1;  // how hard, by what is usual
  float boosts = 1;  // the same
  float fills = 1;   // the same: how soon its boost is full again
  float heavy = 1;   // the same: how hard it shoves rivals, and how little traffic takes of its speed
  float wind = .5f;  // share of what it is beyond its top speed that a second takes, unless it boosts
  float leans = 1;   // how far its body does, by what is usual
  float sets = 1;    // how soon it then stays so, by what is usual; below 1 it sways first
  // Of all speeds, the share that each gear spans once it has pulled away, as its engine tells
  float longGears = .16f;
  SlideCharacter slide = {};
};
CarCharacter CharacterOf(const DCar& car, float upgraded);  // of its kind, as heavy as it is, with that share of its upgrades

HandlingTuning HandlingOf(const CarCharacter& car);  // of the player's

}  // namespace KovraEngine
