#pragma once
#include "engine/core/Assets.h"
#include "game/profile/UserProgressData.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/hud/GameHUDModule.h"
#include "ui/hud/GameScreen.h"

// The race screen without a race: its contents depend on the race's definition and on the events that the tests send.
struct GameHud : BareInterface {
  GameHud() {
    engine::Templates::SetText("screens/GameScreen", engine::ReadAsset("templates/screens/GameScreen.json"));  // the real template
    Open();
  }
  // Creates the screen, as for each race. Some settings, such as the side of the map, take effect only then.
  void Open() {
    if (screen) screen->object->Destroy();
    screen = engine::Templates::Make("screens/GameScreen", screens->Canvas()->object)->Get<UI::GameScreen>();
    hud = screen->Hud();
  }
  void TearDown() override { EXPECT_EQ(logged.CallbackErrors("GameScreen/HUDModule"), ""); }
  void Begin(DRace& race) {
    GameEngine::currentRace = Row<DRace>(&race);
    Storage::User().ProgressData().currentRace = GameEngine::currentRace;
    LevelGoalCheck::SetGoalParams(&race);
    hud->Initialize();
    world::Frames();
  }
  static engine::Ref<GameEngine> CreateRace() { return engine::SceneObject::Create("race")->Add<GameEngine>(); }  // without cars
  // Tell the screen that a race starts, after its intro, or that it is loaded again.
  static void AnnounceStart() { GameEvents::EngineStateChanged({ENGINESTATE::raceIntro, ENGINESTATE::starting}); }
  static void AnnounceRestart() { GameEvents::EngineStateChanged({ENGINESTATE::running, ENGINESTATE::reload}); }
  engine::Ref<engine::SceneObject> Find(const char* name) { return screen->object->FindDescendant(name); }
  bool IsShown(const char* part) { return Find(part)->IsActive(); }
  engine::Ref<UI::GameScreen> screen;
  engine::Ref<UI::GameHUDModule> hud;
};
