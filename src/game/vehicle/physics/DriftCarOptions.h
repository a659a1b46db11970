#pragma once
#include <string>
#include "engine/core/Pointers.h"

class DGhost;
struct RaceOpponent;

// Arguments of DriftCar's functions, with the values that most callers need.
namespace KovraEngine {

struct CarSetup {
  int carPI = 0;  // performance index (PI) of the player's car; for opponents, see SetOpponentStats
  std::string carData;
  engine::Shared<DGhost> ghost;
  int takedownHits = 1;           // hits that a takedown target withstands
  float aiHeadStartProgress = 0;  // without effect: see SetCarHeadstart
  float ghostHeadstart = 0;       // s that are skipped at the start of a ghost's recording
  engine::Shared<RaceOpponent> opponentData;
};

struct AiControlOptions {
  bool setDriverType = false;  // the results also show it as an AI car
};

struct TrackProgressOptions {
  bool resetMax = false;            // also resets the furthest progress that the car has made
  bool useHighestProgress = false;  // the progress never decreases
};

struct TakenDownOptions {
  bool playSequence = false;  // films the takedown
};

struct RespawnOptions {
  bool enableCameraSequence = false;  // films how the car returns
};

struct StatsOptions {
  bool showInHUD = false;
};

}  // namespace KovraEngine
