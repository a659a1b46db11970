#pragma once
#include <string>
#include "engine/core/Pointers.h"

class DGhost;
struct RaceOpponent;

namespace KovraEngine {

// Arguments of DriftCar's functions, with the values that most callers need

struct CarSetup {
  int carPI = 0;        // performance index of the player's car; for opponents, how much higher theirs is
  std::string carData;  // the car and its parts, such as "Car=suv;Paint=…": see VehicleDescriptor
  engine::Shared<DGhost> ghost;
  int takedownHits = 1;      // hits that a takedown target withstands
  float ghostHeadstart = 0;  // s that are skipped at the start of a ghost's recording
  engine::Shared<RaceOpponent> opponentData;
};

struct AiControlOptions {      // for SwitchToAiControlled
  bool setDriverType = false;  // the results also show the car as driven by the computer
};

struct TrackProgressOptions {       // for CalculatePositionOnTrack
  bool resetMax = false;            // also resets the furthest progress that the car has made
  bool useHighestProgress = false;  // the progress never decreases
};

struct TakenDownOptions {     // for TakenDown
  bool playSequence = false;  // films the takedown
};

struct RespawnOptions {               // for Respawn and RespawnAt
  bool enableCameraSequence = false;  // films how the car returns
};

struct StatsOptions {      // options of AddToStatsAndBoost
  bool showInHUD = false;  // announces the feat to the player
};

}  // namespace KovraEngine
