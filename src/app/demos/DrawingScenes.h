#pragma once
#include <optional>
#include <vector>
#include "content/cars/CarMaker.h"
#include "content/tracks/Piece.h"

// A car and its movement. Positions are those at the time of the picture, RaceScene::pictureTime.
struct MovingCar {
  const char* car;  // id
  content::CarClass carClass;
  int tier;  // 1 to 5; 0 for cars without a tier

  // ---- movement along the driving line, see Piece::drivingLine
  float distanceAhead = 0;  // m from the place of the scene
  float lateralOffset = 0;  // m to the right of the line
  float speed = 50;         // m/s; negative: against the direction of the race
  float lateralSpeed = 0;   // m/s to the right

  // ---- pose relative to the road
  float slipAngle = 0;  // degrees by which the car points to the right
  float elevation = 0;  // m above the road
  float pitch = 0;      // degrees by which the nose points down
  float roll = 0;       // degrees by which the right side is raised

  // ---- what its driver does
  float steeringAngle = 0;  // degrees to the right
  bool isBraking = false;
  bool isBoosting = false;
  bool leavesSkidMarks = false;
};

// An effect that begins during the scene, such as "tyreSmoke"; content::EffectNames lists all names.
struct TimedEffect {
  // Ground: on the road below the car when the effect starts; it doesn't move with the car. Air: around the camera. All others: on
  // the car.
  enum class Place { RearWheels, AllWheels, Exhausts, Bonnet, LeftSide, Windows, Ground, Air };
  int carIndex;  // in RaceScene::cars
  const char* effect;
  Place place;
  float startTime = 0;  // s since the start of the scene
};

// A moment of a race, which the demo `drawing` shows under its name.
struct RaceScene {
  const char* name;

  // ---- the road
  content::Area area;
  std::vector<content::Shape> shapes;  // of the track pieces, in order
  std::optional<float> wetness;        // 0 to 1; without a value, the road is as wet as usual in the area

  // ---- what happens
  float distance;  // place of the scene, in m from the start of the road
  std::vector<MovingCar> cars;
  std::vector<TimedEffect> timedEffects;

  // ---- the picture. The camera follows the first car.
  float pictureTime;       // s since the start of the scene
  engine::Vector3 eye;     // position of the camera relative to that car's place on the road: m to the right, up and ahead
  engine::Vector3 target;  // point at which the camera looks, relative to the same place as `eye`
  float fieldOfView = 55;  // degrees
  float speedBlur = 0;     // 0 to 1
};

const std::vector<RaceScene>& RaceScenes();
