#pragma once
#include "data/cars/DManufacturer.h"
#include "data/cars/DPart.h"
#include "engine/core/Colour.h"
#include "engine/core/Maths.h"

namespace Data_CarsTypes { class Tyre; }

// One car, of players, rivals or traffic. It is itself the part in the slot Car.
class DCar : public DPart {
 public:
  ENUM_IN_CLASS(eDoorType, Normal, Suicide, Scissor, Gullwing, BackAngled, Butterfly)

  bool inGame = false;                                 // players may see it
  std::string engineSound;
  Row<DManufacturer> manufacturer;
  eCarTier tier = eCarTier::None;
  eCarType carType = eCarType::Classic;
  Row<Data_CarsTypes::Tyre> tyre;
  eUnlockType unlockType = eUnlockType::UserLevel;
  int userUnlockLevel = 0;
  int versusLeagueUnlockLevel = 0;                     // index of the league
  eDoorType doorType = eDoorType::Normal;
  float cameraHeightOffset = 0;                        // m
  float versusOffset = 0;                              // on the versus screens, m
  std::string defaultParts;                            // presets of parts, a line each: "Car=suv;Paint=paint_gloss_blackdeep"
  std::string caseFoundIn;                             // id of a case; "" when none holds it
  engine::Vector3 cameraPivotGarage;
  float windowTint = 0.6f;
  bool usesDrumBrake = false;
  float frontBrakeAngle = 0, backBrakeAngle = 0;       // of the callipers
  engine::Colour caliperColor{1, 0, 0, 1};
  engine::Vector3 caliperSizeFront{1}, caliperSizeBack{1};
  float boostFlameAngle = 0;
  float mass = 0;                                      // kg
  engine::Vector3 centerOfMass{1};
  float springLength = 0, springUpper = 0, suspensionForce = 0, springDamp = 0;
  float antiRollStrength = 0, axleConform = 0, xAxisDamp = 0, zAxisDamp = 0;
};
