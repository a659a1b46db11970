// Races without menus, and the options that go with --race, which main.cpp defines:
//   ./play --race rivals --watch --weather cgScheme_LADusk
#include "app/Race.h"
#include "app/Costs.h"
#include "core/Timers.h"
#include "engine/core/Core.h"
#include "engine/core/Option.h"
#include "engine/core/Program.h"
#include "engine/interface/Template.h"
#include "engine/render/Display.h"
#include "engine/render/Quality.h"
#include "engine/window/Screen.h"
#include "game/boot/DQuality.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/RaceLoader.h"
#include "toolkit/framework/UIScreenManager.h"
#include "tools/tester/EngineTestController.h"
#include "ui/hud/RaceExtenderPopup.h"

using namespace engine;
using KovraEngine::EngineTestController, KovraEngine::EngineTestProfile;

// ---- options

static std::string weather;  // "": that of the race
static const Option weatherOption(
    "weather", "NAME", "with --race: time of day and weather, such as cgScheme_LADusk", [](const std::string& name) {
      if (!EnumNames<COLORGRADE_ENVIRONMENT>::Find(name)) throw std::invalid_argument("unknown weather: " + name);
      weather = name;
    });

static std::string graphics;  // "": that of the settings
static const Option graphicsOption("graphics", "NAME",
    "with --race: the graphics quality, such as Low, Medium or High; saved in the settings", [](const std::string& name) {
      const auto qualities = DQuality::GetQualityStrings();
      if (!std::ranges::count(qualities, name)) throw std::invalid_argument("unknown graphics quality: " + name);
      graphics = name;
    });

static bool computerDrives = false;
static const Option watchOption(
    "watch", "", "with --race: the computer drives while you watch", [](const std::string&) { computerDrives = true; });

// Applies the option --graphics.
static void ApplyGraphicsOption() {
  if (graphics.empty()) return;
  const Row<DQuality> quality = DQuality::GetQuality(graphics);
  UserSettingsData::SetQualityLevel(quality);
  // Without a graphics card, antialiasing would make a player's game too slow, so only screenshots get it. Measurements (--costs)
  // have to match a player's game.
  const bool isAntialiased = Display::HasGpu() || (Program::isHeadless && !IsCostRequested());
  Quality().samples = quality->levelQuality == eLevelQuality::High && isAntialiased ? 4 : 0;
  const Vector2 resolution = Screen::DeviceSize() * quality->resolutionScale;
  Screen::SetResolution(int(resolution.x), int(resolution.y));
}

// ---- the race screen

namespace {
// Shows the game's race screen while a race runs, although the race wasn't started from a menu.
struct RaceScreenOpener : Component {
  void AtCreation() override {
    // These objects are created when they are first used. The race's screen needs the first two when it opens, and the race needs
    // the third one.
    Timers::Instance();
    RaceLoader::Instance();
    ColorGradeManager::Instance();
    Templates::Make("ui/UI")->Get<UIScreenManager>()->SetFirstScreen(UIScreenType::Game);
    GameEvents::EngineStateChanged.Add<&RaceScreenOpener::OnStateChanged>(this);
  }
  void OnStateChanged(const EngineStateEvent& event) {
    if (event.newState == ENGINESTATE::starting) ShowScreen();
    // The race's screen refers to cars that are about to be destroyed.
    if (event.newState == ENGINESTATE::closed) UIScreenManager::DestroyScreen(UIScreenType::Game);
  }
  static void ShowScreen() {
    // Switches without an animation: the race doesn't wait until the loading screen has disappeared.
    UIScreenManager::SwitchScreenInstant(UIScreenType::Game, {.recordScreenHistory = false});
    UI::RaceExtenderPopup::TemporarilySetHUDActive(true);  // the previous race may have ended with an offer, which hides the HUD
    Storage::User().ProgressData().currentRace = GameEngine::currentRace;
    RaceLoader::Instance()->RaceLoaded(GameEngine::currentRace);
  }
};
}  // namespace

Ref<EngineTestController> CreateRaceTester() {
  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();  // during the tutorials, races can't be lost
  ApplyGraphicsOption();
  const Ref<EngineTestController> tester = SceneObject::Create("Tester")->Add<EngineTestController>();
  tester->object->Add<RaceScreenOpener>();
  tester->soundVolume = UserSettingsData::SfxVolume();
  tester->musicVolume = UserSettingsData::MusicVolume();
  return tester;
}

// ---- a race

// Starts the race once its screen is open, like a race from a menu.
static Routine StartWhenReady(Ref<EngineTestController> tester, Shared<EngineTestProfile> profile) {
  tester->weather = weather;
  while (UIScreenManager::CurrentScreen() != UIScreenType::Game || UIScreenManager::Transitioning()) co_await NextFrame();
  Routine start = tester->StartRaceAsync(profile);
  co_await start;
}

static void LogResult(const GameEngine& race) {
  int place = 0;
  int carCount = 0;
  race.CarManager()->GetPlayerRacePosition(place, carCount);
  const std::string failReason(EnumNames<ENUM_FailReason>::Of(LevelGoalCheck::FailReason()));
  const std::string outcome = LevelGoalCheck::WonLastRace() ? "won" : "lost: " + failReason;
  const std::string seconds = std::to_string(int(race.TimeElapsed()));
  const std::string meters = std::to_string(GameEngine::lastPlayerPosition);
  LogInfo("The race is " + outcome + ". Place " + std::to_string(place) + " of " + std::to_string(carCount) + " after " + seconds +
      " s and " + meters + " m.");
}

// Lets the computer drive a race, logs its result, and ends the program.
static Routine DriveToTheEnd(Ref<EngineTestController> tester, Shared<EngineTestProfile> profile) {
  try {
    Routine start = StartWhenReady(tester, profile);
    co_await start;
  } catch (const std::exception& error) {
    LogError(error.what());
  }
  if (!tester->RaceLoaded()) {
    Program::Quit(1);
    co_return;
  }

  Ref<GameEngine> race = GameEngine::Instance();
  while (race->EngineState() != ENGINESTATE::wonLevel && race->EngineState() != ENGINESTATE::lostLevel) {
    if (race->EngineState() == ENGINESTATE::playerDied) race->RaceExtenderReject();  // nobody is there to accept the offer
    co_await NextFrame();
  }
  LogResult(*race);
  while (race->EngineState() != ENGINESTATE::suspended) co_await NextFrame();  // waits until the game would show the results
  Program::Quit();
}

void BeginRaceForPlayer(Shared<EngineTestProfile> profile) {
  const Ref<EngineTestController> tester = CreateRaceTester();
  tester->StartRoutine(StartWhenReady(tester, profile));
}

void BeginRace(Shared<EngineTestProfile> profile) {
  const bool isDrivenByPlayer = !Program::isHeadless && !computerDrives;
  if (isDrivenByPlayer) return BeginRaceForPlayer(profile);
  profile->player.useAI = true;
  profile->gameplay.autoRestart = false;
  const Ref<EngineTestController> tester = CreateRaceTester();
  tester->StartRoutine(DriveToTheEnd(tester, profile));
}
