// Two demos of races:
//   ./play --demo drive:gtx@track_SI_MTN_ridgeClimb    any car on any track
//   ./play --demo tester:rivals                        a window to put together a race
#include "app/Race.h"
#include "app/demos/Demo.h"
#include "tools/tester/EngineTestController.h"
#include "tools/tester/EngineTestUI.h"

using namespace engine;
using KovraEngine::EngineTestController, KovraEngine::EngineTestProfile;

static const Demo drive("drive", "a car on an endless track; drive:CAR@LEVEL chooses both", [](const std::string& choice) {
  const auto [car, level] = SplitChoice(choice, "skylineR34", "track_LA_RVR_riverwayEndless");
  auto profile = MakeShared<EngineTestProfile>();
  profile->race.enabled = false;  // a generated race, not one of the data sheets
  profile->cars.enabled = false;  // cars with their own speed and handling
  profile->player.vehicle = car;
  profile->level.levelTemplate = level;
  profile->civilians.maxTraffic = 8;
  profile->civilians.spawnFrequency = 2;
  profile->gameplay.trackSeed = 1;
  BeginRace(profile);
  return PictureAfter{4};
});

static const Demo tester(
    "tester", "a window to put together any race and start it; tester:rivals loads this race", [](const std::string& name) {
      const Ref<EngineTestController> controller = CreateRaceTester();
      const EngineTestProfile profile = name.empty() ? EngineTestProfile() : EngineTestProfile::ForRace(name);
      const std::string shownName = name.empty() ? "None" : name;
      controller->object->Add<KovraEngine::EngineTestUI>()->Setup(controller, profile, shownName);
      return PictureAfter{1};
    });
