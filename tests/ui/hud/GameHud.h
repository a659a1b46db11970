#pragma once
#include "engine/core/Assets.h"
#include "game/profile/UserProgressData.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/hud/HudEvents.h"
#include "ui/hud/GameHUDModule.h"
#include "ui/hud/GameScreen.h"

// The race screen without a race: its contents depend on the rules and the events that the tests send.
struct GameHud : BareInterface {
  engine::Ref<UI::GameScreen> screen;
  engine::Ref<UI::GameHUDModule> hud;

  GameHud() {
    // Restores the template of the race screen, which Interface has replaced by an empty screen.
    engine::Templates::SetText("screens/GameScreen", engine::ReadAsset("templates/screens/GameScreen.json"));
    Open();
  }
  // Ignores errors of other objects, since many tests run the race without a road or cars.
  void TearDown() override { EXPECT_EQ(logged.CallbackErrors("GameScreen/HUDModule"), ""); }

  // ---- set-up

  // Creates the screen, as for each race. Some settings, such as the side of the map, take effect only then.
  void Open() {
    if (screen) screen->object->Destroy();
    screen = engine::Templates::Make("screens/GameScreen", screens->Canvas()->object)->Get<UI::GameScreen>();
    hud = screen->Hud();
  }
  // Makes this an endless takedown race, the only kind of race with a fury meter and rampages.
  static void SetEndlessTakedown(DRace& rules) {
    rules.isEndless = true;
    rules.raceMode = DRace::eRaceMode::Takedown;
  }
  // Prepares the HUD for a race with these rules, as after loading the race. The HUD stays transparent until the intro is over.
  void Begin(DRace& rules) {
    GameEngine::currentRace = Row<DRace>(&rules);
    Storage::User().ProgressData().currentRace = GameEngine::currentRace;
    LevelGoalCheck::SetGoalParams(&rules);
    hud->Initialize();
    world::Frames();
  }
  // Creates the controller of a race, without a road or cars, for tests of the race's states.
  static engine::Ref<GameEngine> CreateRace() { return engine::SceneObject::Create("race")->Add<GameEngine>(); }

  // ---- events of the race
  static void AnnounceStart() { GameEvents::EngineStateChanged({ENGINESTATE::loading, ENGINESTATE::starting}); }
  // Announces a restart of the same race, after which hints can appear again.
  static void AnnounceRestart() { GameEvents::EngineStateChanged({ENGINESTATE::running, ENGINESTATE::reload}); }

  // ---- parts of the screen, by name or path
  engine::Ref<engine::SceneObject> Find(const char* part) { return screen->object->FindDescendant(part); }
  bool IsShown(const char* part) { return Find(part)->IsActive(); }
};
