// A car to drive on any level: ./play --demo drive, or drive:gtx@track_SI_MTN_ridgeClimb for others.
#include "app/Demo.h"
#include "core/Timers.h"
#include "data/races/DLevel.h"
#include "engine/core/Core.h"
#include "engine/storage/Resources.h"
#include "race/session/GameEngine.h"
#include "race/track/LevelController.h"

using namespace engine;

static float Begin(const std::string& choice) {
  const size_t mark = choice.find('@');
  // Without an @, mark is npos, so the whole choice is the car and the level is the usual one.
  // "@track_SI_MTN_ridgeClimb" leaves the car empty, and skylineR34 is used below.
  const std::string car = choice.substr(0, mark), level = mark == choice.npos ? "track_LA_RVR_riverwayEndless" : choice.substr(mark + 1);
  const std::string path = "Tracks/" + DLevel::GetLevelLoadPath(level, DLevel::GetEnvironmentByName(level));
  Ref<LevelController> made = Resources::Load<LevelController>(path);
  if (!made) throw std::invalid_argument("there is no level " + level);
  SceneObject::Create("timers")->Add<Timers>();
  // What Resources returns serves as a template: race and level are both copied, and the level's
  // copy is placed under the race before the drive begins.
  Ref<GameEngine> race = Resources::Load<GameEngine>("GameEngine")->object->Copy()->Get<GameEngine>();
  race->BeginFreeDrive(made->object->Copy(race->object)->Get<LevelController>(), car.empty() ? "skylineR34" : car);
  return 4;
}

static const Demo drive("drive", "a car to drive by touch or mouse; drive:CAR@LEVEL takes others", &Begin);
