#pragma once
#include <string>
#include "engine/core/Pointers.h"

class DGhost;
struct RaceOpponent;

// Arguments of DriftCar's functions, with the values that most callers need.
namespace KovraEngine {

struct CarSetup {
  int carPI = 0;  // of the player's car, its PI; of opponents, see SetOpponentStats
  std::string carData;
  engine::Shared<DGhost> ghost;
  int takedownHits = 1;           // hits that a takedown target withstands
  float aiHeadStartProgress = 0;  // without effect: see SetCarHeadstart
  float ghostHeadstart = 0;       // s of its recording that a ghost skips
  engine::Shared<RaceOpponent> opponentData;
};

struct AiControlOptions {
  bool setDriverType = false;  // the results also show it as an AI car
};

struct TrackProgressOptions {
  bool resetMax = false;            // also sets back the furthest progress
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
