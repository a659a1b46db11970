#pragma once
#include <string>
#include "engine/core/Pointers.h"

class DGhost;
struct RaceOpponent;

namespace KovraEngine {

// Arguments of DriftCar's functions, with the values that most callers need

struct CarSetup {
  // Performance index (PI) of the player's car. For opponents, its difference from the player's PI; in endless takedown races, the
  // number of opponents so far.
  int carPI = 0;
  std::string carData;  // its parts, such as "Car=suv;Paint=…": see VehicleDescriptor
  engine::Shared<DGhost> ghost;
  int takedownHits = 1;      // hits that a takedown target withstands
  float ghostHeadstart = 0;  // s that are skipped at the start of a ghost's recording
  engine::Shared<RaceOpponent> opponentData;
};

struct AiControlOptions {      // for SwitchToAiControlled
  bool setDriverType = false;  // the results also show it as an AI car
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

struct StatsOptions {  // for AddToStatsAndBoost
  bool showInHUD = false;
};

}  // namespace KovraEngine
