#pragma once
#include <string_view>

namespace content::sounds {

// The properties that distinguish the sound of a type of engines. Volumes are relative to that of the exhaust. Motor simulates the
// engine.
struct EngineType {
  std::string_view name;    // "V8" belongs to the cars with "PF_GroupV8" in car.tsv
  std::string_view firing;  // exhaust of each firing, L or R, evenly spaced over two turns of the crankshaft
  float idleRpm, topRpm;    // revolutions per minute

  // ---- exhaust
  float pipeLength;  // length of the exhaust pipe, in m
  // How much quieter the second exhaust is than the first, 0 to 1. If an engine has two, each emits half of the firings. So the
  // quieter the second exhaust is, the more the engine sounds an octave lower.
  float secondExhaustCut = 0;
  float cylinderVariation;  // lasting differences between the cylinders, 0 to 1
  float firingVariation;    // differences from one firing to the next, 0 to 1
  float distortion;         // how much the exhaust distorts the sound at full throttle
  float muffler;            // Hz above which the muffler damps the sound
  float rasp;               // how much of the sound above `muffler` still passes at full throttle, 0 to 1
  float gasNoise;           // volume of the hiss in the exhaust; 0.2 to 0.4 is usual

  // ---- other parts
  float intake;             // volume of the roar in the air filter's box; about 0.5
  float intakeHertz;        // pitch of that roar
  float clatter;            // volume of valves and injectors; about 0.05
  float whine = 0;          // volume of supercharger, turbo or gears; up to 0.07
  float whineOrder = 0;     // pitch of the whine, in multiples of the crankshaft's speed
  float blowOffVolume = 0;  // volume of the turbo's blow-off valve when the throttle closes
};

const EngineType* FindEngineType(std::string_view name);  // null if there is none

}  // namespace content::sounds
