#pragma once
#include <algorithm>
#include <initializer_list>
#include <string>
#include "engine/core/Assets.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/services/AdsManager.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/results/DrivenRace.h"
#include "ui/results/GameEndScreen.h"

// The results of a race. By default, the race is that of a mission against rivals. A test can change `race`, or choose another race
// with the functions in DrivenRace.h. It then ends the race with an Outcome, and looks at the results.
struct ResultsScreen : Interface {
  static constexpr double allAnimations = 7;  // s until all results are visible, or until an advert has ended
  static constexpr int statCash = 120;        // what the player's statistics earn in each race

  Row<DRace> race;  // the race of the mission
  StatsTrackingManager stats;
  engine::Ref<UI::EndResultsModule> module;  // the results, once ShowResults has created them

  ResultsScreen() {
    engine::Templates::SetText("screens/GameEndScreen", engine::ReadAsset("templates/screens/GameEndScreen.json"));
    const Row<DMission> mission = Data_Missions::StoryMissions().Item(0);
    race = mission->race.Get();
    race->raceMode = DRace::eRaceMode::RaceAI;
    race->requiredTakedowns = 0;
    race->requiredPlacement = 1;
    ChooseRace(*race, mission);
    auto& kinds = Data_Gameplay::StatsTracking();
    stats.SetStat(kinds.DriftTime(), 10);  // earns 100 cash
    stats.SetStat(kinds.CloseCalls(), 2);  // earns 20 cash
    stats.SetStat(kinds.AirTime(), 0);
  }

  // ---- the player
  void EarnNothing() {
    auto& kinds = Data_Gameplay::StatsTracking();
    for (const Row<DStatsTracking> paid : {kinds.DriftTime(), kinds.CloseCalls()}) stats.SetStat(paid, 0);
  }
  static void SkipTutorials() { Storage::User().TutorialData().ForceSetAllTutorialProgressComplete(); }
  // Answers whether the player agrees to adverts.
  static void AnswerConsent(bool hasConsented) {
    Storage::User().SettingsData().SetGDPRConsent({.hasConsentedTerms = hasConsented, .hasSeenUnderageShopMessage = true}, {});
  }
  static void AllowAdverts() {
    AdsManager::Init();
    SkipTutorials();
    AnswerConsent(true);
  }

  // ---- the end of the race
  struct Outcome {
    int place = 1;       // of the player
    bool isWon = false;  // each race has goals of its own, so a first place may lose, and a second one may win
    int racers = 6;
    bool isWreck = false;
  };

  // For tests in which the race screen is open: the results then open by themselves.
  void EndRace(const Outcome& outcome) {
    LevelGoalCheck::SetLastRaceResult(outcome.isWon ? ENUM_RaceResultType::Won : ENUM_RaceResultType::Failed);
    UI::GameEndScreen::Cars racers;
    for (int place = 1; place <= outcome.racers; ++place)
      racers.push_back(MakeFinisher("Rival" + std::to_string(place - 1), place));
    const engine::Ref<KovraEngine::DriftCar> player = racers[size_t(outcome.place - 1)];
    player->IsPlayer = true;
    player->DidCrash = outcome.isWreck;
    UI::GameEndScreen::OpenGameOver(stats, racers, player, outcome.isWreck);
  }

  // For all other tests: ends the race, and creates the results without the screens around them.
  void ShowResults(const Outcome& outcome) {
    EndRace(outcome);
    const engine::Ref<engine::SceneObject> screen = engine::Templates::Make("screens/GameEndScreen", root->Child("Canvas"));
    module = screen->FindDescendant("Results")->Get<UI::EndResultsModule>();
    module->SetVisible(true, Transition::Instant);
  }

  // Shows the results of an endless race in a chain event, in which the player has reached this many checkpoints.
  void ShowDistanceResults(int checkpoints) {
    const Row<DChainEvent> event = StartChainEvent();
    event->distanceCheckpointsCash = {100, 150};  // the last value applies to all further checkpoints
    const auto isDistanceRace = [](Row<DRace> candidate) { return candidate->IsModeEndlessDistance(); };
    ChooseRace(**std::ranges::find_if(event->races, isDistanceRace), event);
    for (int i = 0; i < checkpoints; ++i) LevelGoalCheck::RegisterCheckpoint();
    ShowResults({.isWon = true});
  }

  // ---- what ShowResults has created
  engine::Ref<engine::SceneObject> ScreenObject() const { return module->object->Parent(); }
  engine::Ref<engine::SceneObject> Part(const std::string& name) const { return ScreenObject()->FindDescendant(name); }
  engine::Ref<KovraButton> Button(const std::string& name) const { return Part(name)->Get<KovraButton>(); }
  engine::Box BoxOf(const std::string& name) const { return BoxOnScreen(RectOf(*Part(name))); }
  std::string ResultText(const std::string& result) const { return TextOf(Part(result), "Number"); }
  std::string AllTexts() const {
    std::string texts;
    for (const std::string& text : Texts(module->object)) texts += text + "|";
    return texts;
  }

  // Presses one button after the other, each as soon as the last one has had its effect.
  void Press(std::initializer_list<const char*> names) const {
    for (const char* name : names) {
      world::Play(allAnimations);
      ASSERT_TRUE(Button(name)->object->IsActive()) << name;
      ASSERT_TRUE(Button(name)->IsInteractable()) << name;
      Button(name)->onClick();
    }
    world::Play(allAnimations);
  }
  void Close() const { ScreenObject()->Destroy(); }
};
