// Two demos of cinematics:
//   ./play --demo start                       the start of a race, with simulated input
//   ./play --demo finish:Lost@Siberia_Snow    the scene that follows a race
#include "app/Race.h"
#include "app/demos/Demo.h"
#include "engine/input/Input.h"
#include "engine/storage/Resources.h"
#include "game/data/cars/CarUpgradeData.h"
#include "game/race/cinematics/RaceFinishAnimation.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tools/tester/EngineTestProfile.h"

using namespace engine;
using KovraEngine::EngineTestProfile;

namespace {
// Holds a touch so that the revs stay in the green zone, as a good player would.
struct SimulatedThumb : Component {
  void AtCreation() override { GameEvents::EngineHUDEventTriggered.Add<&SimulatedThumb::OnMessage>(this); }
  void OnMessage(const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::raceTachoShowThumbIndicator) Press(true);
    if (event.eventType == HUD_EVENT_TYPE::raceStartCountdownEnd) Press(false);
    if (event.eventType != HUD_EVENT_TYPE::raceTachoUpdate) return;
    // The needle has moved: holds the touch below the middle of the green zone, and releases it above.
    const Shared<KovraEngine::CarUpgradeData> upgradeData = GameEngine::PlayerCar()->carUpgradeData;
    const float greenMiddle = upgradeData->TachoGreenStart() + upgradeData->TachoGreenSize() / 2;
    const float revs = event.eventParam;
    Press(revs < greenMiddle);
  }
  void Press(bool down) {
    if (down == isDown) return;
    isDown = down;
    if (down) Input::TouchDown(1, {200, 200});  // the game accepts a touch anywhere
    else Input::TouchUp(1);
  }
  bool isDown = false;
};
}  // namespace

static const Demo start("start", "the start of a race; start:rolling_aerialSlowMo chooses the intro", [](const std::string& intro) {
  auto profile = MakeShared<EngineTestProfile>(EngineTestProfile::Load("rivals"));
  profile->gameplay.introOverride = intro.empty() ? "tacho" : intro;
  BeginRaceForPlayer(profile);
  SceneObject::Create("Thumb")->Add<SimulatedThumb>();
  return PictureAfter{8};
});

namespace {
// Plays the animation; Space or a click repeats it.
struct TestRaceFinish : Component {
  Ref<KovraEngine::RaceFinishAnimation> finish;
  Ref<KovraEngine::Vehicles::Vehicle> vehicle;
  void AtFirstFrame() override { StartRoutine(finish->SetupAndPlay(vehicle)); }
  void EachFrame() override {
    if (Input::IsPressed(Key::Space) || Input::IsMousePressed()) {
      StopRoutines();
      StartRoutine(finish->SetupAndPlay(vehicle));
    }
  }
};
}  // namespace

static const Demo finish("finish", "the end of a race, which Space repeats; finish:Lost@Siberia_Snow chooses outcome and place",
    [](const std::string& choice) {
      const auto [outcome, location] = SplitChoice(choice, "Win", "LA_River");
      const Ref<SceneObject> backdrop = Resources::Load<SceneObject>("RaceFinish/RaceFinishBackdrop_" + location);
      const Ref<SceneObject> animation = Resources::Load<SceneObject>("RaceFinish/RaceFinishAnimation_Race" + outcome);
      if (!backdrop) throw std::invalid_argument("unknown place: " + location);
      if (!animation) throw std::invalid_argument("unknown outcome: " + outcome);
      backdrop->Copy();
      // This colour scheme only selects fair weather. The backdrop replaces it by the colour scheme of its own place.
      ColorGradeManager::Instance()->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_LA, {.forceUpdate = true});
      Ref<TestRaceFinish> tester = SceneObject::Create("tester")->Add<TestRaceFinish>();
      tester->finish = animation->Copy()->Get<KovraEngine::RaceFinishAnimation>();
      // Built as an opponent, like the car in the game's cinematics, since nobody drives it.
      tester->vehicle = KovraEngine::Vehicles::VehicleBuilder::Build("Car=skylineR34", {.Purpose = DPurpose::ePurpose::opponent});
      return PictureAfter{3};
    });
