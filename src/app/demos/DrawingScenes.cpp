/*
 * Describes six race scenes as plain data. Positions and distances hold at pictureTime; at other
 * times the speeds shift them, while slip, pitch, roll and elevation stay constant. Effects refer
 * to cars by their index in the list, and count their start times from the start of the scene. The
 * first car is special, since the eye and the target of the camera are relative to its anchor.
 */
#include "app/demos/DrawingScenes.h"

using namespace content;
using enum Shape;
using Place = TimedEffect::Place;

// A rival is pushed against the left wall, lifts off and loses its windows.
static RaceScene Takedown() {
  // Both cars move left at 1 m/s, so they stay 2.2 m apart sideways. The player is 1 m/s faster
  // and closes in from 4.7 m behind at the start to 3.2 m at the picture.
  const MovingCar player{.car = "challenger1970",
      .carClass = CarClass::Muscle,
      .tier = 3,
      .lateralOffset = -6,
      .speed = 45,
      .lateralSpeed = -1,
      .slipAngle = -7};
  const MovingCar rival{.car = "rx7",
      .carClass = CarClass::Street,
      .tier = 3,
      .distanceAhead = 3.2f,
      .lateralOffset = -8.2f,
      .speed = 44,
      .lateralSpeed = -1,
      .slipAngle = 12,
      .elevation = .15f,
      .pitch = 3,
      .roll = 10,
      .isBraking = true};
  // The eye is 9.6 m ahead of the player and the target 1 m ahead, so the camera looks back at the
  // cars. The late start times catch short effects while they are fresh: at the picture, the crash
  // sparks are .12 s old, and their light has 1 - .12 / .3 = 60% of its intensity.
  return {.name = "takedown",
      .area = Area::RaisedFreeway,
      .shapes = {Straight, Straight, Straight, Straight, Straight, Straight, Straight},
      .distance = 300,
      .cars = {player, rival},
      .timedEffects =
          {
              {.carIndex = 1, .effect = "damageSmoke", .place = Place::Bonnet, .startTime = .3f},
              {.carIndex = 1, .effect = "scrapeSparks", .place = Place::LeftSide, .startTime = .9f},
              {.carIndex = 1, .effect = "crashSparks", .place = Place::LeftSide, .startTime = 1.38f},
              {.carIndex = 1, .effect = "glass", .place = Place::Windows, .startTime = 1.34f},
          },
      .pictureTime = 1.5f,
      .eye = {-2.5f, 1.2f, 9.6f},
      .target = {-1.3f, 1.0f, 1},
      .fieldOfView = 46};
}

// Two cars drift through a bend, one behind the other.
static RaceScene Drift() {
  // The steering angle has the opposite sign to the slip angle, because the front wheels steer
  // against the slide.
  const MovingCar player{.car = "challenger1970",
      .carClass = CarClass::Muscle,
      .tier = 3,
      .lateralOffset = 2,
      .speed = 38,
      .slipAngle = -34,
      .roll = -2,
      .steeringAngle = 24,
      .leavesSkidMarks = true};
  // Has the player's speed, so the distance of 9 m between them stays the same.
  const MovingCar rival{.car = "skylineR34",
      .carClass = CarClass::Street,
      .tier = 2,
      .distanceAhead = 9,
      .lateralOffset = -4.6f,
      .speed = 38,
      .slipAngle = -30,
      .steeringAngle = 22};
  return {.name = "drift",
      .area = Area::River,
      .shapes = {Straight, BendRight, BendLeft, Straight, Straight, Straight, Straight, Straight},
      .distance = 425,
      .cars = {player, rival},
      .timedEffects =
          {
              {.carIndex = 1, .effect = "tyreSmoke", .place = Place::RearWheels},
              {.carIndex = 0, .effect = "tyreSmoke", .place = Place::RearWheels},
          },
      .pictureTime = 2.2f,
      .eye = {1.6f, 1.8f, -7.4f},
      .target = {-1.2f, 1.0f, 4},
      .fieldOfView = 52};
}

// A fast car boosts over a crest.
static RaceScene Boost() {
  // isBoosting draws the lines behind the rear lamps, while the flames at the exhausts need the
  // timed effect below. A boosting car needs both.
  const MovingCar player{
      .car = "yambo", .carClass = CarClass::Hyper, .tier = 5, .lateralOffset = 1.5f, .speed = 85, .isBoosting = true};
  // The player gains 15 m/s on this car, so it is 24 + 15 * 1.5 = 46.5 m ahead at the start.
  const MovingCar rival{
      .car = "m4", .carClass = CarClass::Sport, .tier = 3, .distanceAhead = 24, .lateralOffset = -3.5f, .speed = 70};
  return {.name = "boost",
      .area = Area::RaisedFreeway,
      .shapes = {Straight, Straight, Crest, Straight, Straight, Straight, Straight, Straight},
      .distance = 390,
      .cars = {player, rival},
      .timedEffects = {{.carIndex = 0, .effect = "boost", .place = Place::Exhausts}},
      .pictureTime = 1.5f,
      .eye = {0, 1.9f, -6.6f},
      .target = {0, 1.2f, 6},
      .fieldOfView = 68,
      .speedBlur = 1};
}

// A car ahead is thrown into the air by an explosion, and flies towards the player.
static RaceScene Explosion() {
  const MovingCar player{.car = "gt40", .carClass = CarClass::Muscle, .tier = 4, .lateralOffset = 2.5f, .speed = 50};
  // Hangs at this height and angle during the whole scene, even before the explosion, so the
  // values suit the moment of the picture. The negative speed carries it towards the player.
  const MovingCar wreck{.car = "suv",
      .carClass = CarClass::None,
      .tier = 0,
      .distanceAhead = 17,
      .lateralOffset = -2.4f,
      .speed = -16,
      .slipAngle = 50,
      .elevation = 3.6f,
      .pitch = 24,
      .roll = -38};
  // The camera aims upwards: on a level, straight road, its line of sight is about 3.5 m high at
  // 17 m ahead, near the wreck's 3.6 m.
  return {.name = "explosion",
      .area = Area::River,
      .shapes = {Straight, BendRight, BendLeft, Straight, Straight, Straight, Straight, Straight},
      .distance = 776,
      .cars = {player, wreck},
      .timedEffects =
          {
              {.carIndex = 1, .effect = "explosion", .place = Place::Ground, .startTime = .7f},
              {.carIndex = 1, .effect = "explosionFlash", .place = Place::Ground, .startTime = .7f},
              {.carIndex = 1, .effect = "damageSmoke", .place = Place::Bonnet, .startTime = .7f},
          },
      .pictureTime = 1.15f,
      .eye = {1.5f, 1.7f, -6.8f},
      .target = {-2.3f, 3.0f, 10},
      .fieldOfView = 48};
}

// Two cars race through spray, towards traffic.
static RaceScene Rain() {
  const MovingCar player{.car = "supra", .carClass = CarClass::Street, .tier = 3, .lateralOffset = 1.9f, .speed = 55};
  const MovingCar rival{.car = "corvette",
      .carClass = CarClass::Sport,
      .tier = 3,
      .distanceAhead = 11,
      .lateralOffset = 5,
      .speed = 55,
      .isBraking = true};
  // Needs both the negative speed and the slip of 180 degrees: the speed moves it towards the
  // player, and the slip turns its front that way. They approach at 75 m/s, from 27 + 75 * 1.6 =
  // 147 m at the start.
  const MovingCar oncomingCar{.car = "mini",
      .carClass = CarClass::Street,
      .tier = 2,
      .distanceAhead = 27,
      .lateralOffset = -5.2f,
      .speed = -20,
      .slipAngle = 180};
  // The wetness replaces the usual one of the area. Effects in the air need a valid car index too,
  // since the road plane of that car's anchor is where their particles bounce.
  return {.name = "rain",
      .area = Area::Downtown,
      .shapes = {Straight, Straight, Straight, Straight, Straight, Straight, Straight},
      .wetness = .42f,
      .distance = 350,
      .cars = {player, rival, oncomingCar},
      .timedEffects =
          {
              {.carIndex = 0, .effect = "spray", .place = Place::AllWheels},
              {.carIndex = 1, .effect = "spray", .place = Place::AllWheels},
              {.carIndex = 0, .effect = "splashes", .place = Place::Air},
              {.carIndex = 0, .effect = "rain", .place = Place::Air},
          },
      .pictureTime = 1.6f,
      .eye = {.4f, 1.8f, -6.6f},
      .target = {-.5f, 1.2f, 6},
      .fieldOfView = 58};
}

// Two cars slide over snow in the mountains.
static RaceScene Snow() {
  const MovingCar player{.car = "wrx",
      .carClass = CarClass::Street,
      .tier = 2,
      .lateralOffset = 1,
      .speed = 40,
      .slipAngle = 22,
      .steeringAngle = -14};
  // Braking lights the lamps but doesn't slow the car: at 2 m/s more than the player, it pulls
  // away from 10.8 m at the start to 14 m.
  const MovingCar rival{.car = "escort",
      .carClass = CarClass::Sport,
      .tier = 1,
      .distanceAhead = 14,
      .lateralOffset = -3,
      .speed = 42,
      .slipAngle = 12,
      .isBraking = true};
  return {.name = "snow",
      .area = Area::Mountain,
      .shapes = {Straight, BendRight, BendLeft, Straight, Straight, Straight, Straight},
      .distance = 300,
      .cars = {player, rival},
      .timedEffects =
          {
              {.carIndex = 0, .effect = "snowSpray", .place = Place::RearWheels},
              {.carIndex = 1, .effect = "snowSpray", .place = Place::RearWheels},
              {.carIndex = 0, .effect = "snow", .place = Place::Air},
          },
      .pictureTime = 1.6f,
      .eye = {-2, 1.9f, -7.5f},
      .target = {.3f, .9f, 4},
      .fieldOfView = 55};
}

const std::vector<RaceScene>& RaceScenes() {
  // Built at the first call and kept until the program ends. Cars and effects hold references and
  // pointers into these scenes, so the list must not change. A new scene has to be added here to
  // be found by its name.
  static const std::vector<RaceScene> scenes{Takedown(), Drift(), Boost(), Explosion(), Rain(), Snow()};
  return scenes;
}
