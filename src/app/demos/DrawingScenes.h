#pragma once
#include <optional>
#include <vector>
#include "content/cars/CarMaker.h"
#include "content/tracks/Piece.h"

// Movement of a car. Positions are those at the time of the picture, RaceScene::pictureTime.
struct MovingCar {
  const char* car;
  content::CarClass carClass;
  int tier;                 // 1 to 5; 0 for cars without a tier
  float distanceAhead = 0;  // m along the road
  float lateralOffset = 0;  // m to the right of the road's driving line, see Piece::drivingLine
  float speed = 50;         // m/s
  float lateralSpeed = 0;   // m/s
  float slipAngle = 0;      // degrees by which the car points to the right of its direction of movement
  float elevation = 0;      // m above the road
  float pitch = 0;          // degrees by which the nose points down
  float roll = 0;           // degrees by which the right side is raised
  float steeringAngle = 0;  // degrees to the right
  bool isBraking = false;
  bool isBoosting = false;
};

// An effect that begins during the scene, such as "tyreSmoke"; content::EffectNames lists all names.
struct TimedEffect {
  // Ground: below the car when the effect starts, and doesn't move with it. Air: around the camera. All others: on the car.
  enum class Place { RearWheels, AllWheels, Exhausts, Bonnet, LeftSide, Windows, Ground, Air };
  int carIndex;
  const char* effect;
  Place place;
  float startTime = 0;  // s
};

// A moment of a race, which the demo `drawing` shows under its name.
struct RaceScene {
  const char* name;
  content::Area area;
  std::vector<content::Shape> shapes;  // shapes of the track pieces that form the course
  float distance;                      // place of the scene: m along the course; the cars' positions are relative to it
  std::vector<MovingCar> cars;
  std::vector<TimedEffect> timedEffects;
  float pictureTime;  // s
  // The camera, relative to the first car's position on the road: m to the right, up and ahead
  engine::Vector3 eye;
  engine::Vector3 target;
  float fieldOfView = 55;
  float speedBlur = 0;           // 0 to 1
  std::optional<float> wetness;  // how wet the road is, 0 to 1; without a value, as wet as usual at the location
  bool hasSkidMarks = false;     // behind the first car
};

const std::vector<RaceScene>& RaceScenes();
