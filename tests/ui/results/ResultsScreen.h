#pragma once
#include <algorithm>
#include <initializer_list>
#include <string>
#include "engine/core/Assets.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/services/AdsManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/results/GameEndScreen.h"

// The results of a race. By default, the race is that of a mission against rivals. A test can change it or choose another one, and
// then ends it with an outcome.
struct ResultsScreen : Interface {
  static constexpr double allAnimations = 7;  // s until all results are visible, or until an advert has ended
  static constexpr int statCash = 120;        // what the player's statistics earn in each race

  Row<DRace> race;  // the race of the mission
  StatsTrackingManager stats;
  engine::Ref<UI::EndResultsModule> module;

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

  void EarnNothing() {
    auto& kinds = Data_Gameplay::StatsTracking();
    for (const Row<DStatsTracking> paid : {kinds.DriftTime(), kinds.CloseCalls()}) stats.SetStat(paid, 0);
  }

  // ---- before the race

  static void ChooseRace(DRace& chosen, Row<DGameMode> mode) {  // lends the player a car
    chosen.gameMode = mode;
    chosen.carOverride = "Car=mini";
    chosen.SetAsCurrentRace(/*seedOverride=*/1);
    LevelGoalCheck::SetGoalParams(&chosen);
  }
  static engine::Shared<VersusInfo> ChooseVersus() {  // a race with four cars
    const Row<DVersus> mode = Data_Gameplay::Versus().Versus_4p();
    const auto versus = engine::MakeShared<VersusInfo>(mode);
    Storage::User().ProgressData().AddEventInfo(versus);
    ChooseRace(*Data_Gameplay::VersusRaces().Item(0), mode);
    return versus;
  }
  static engine::Shared<ChallengeInfo> ChooseChallenge(Row<DChallenge> daily) {
    const auto challenge = engine::MakeShared<ChallengeInfo>(daily);
    Storage::User().ProgressData().AddEventInfo(challenge);
    ChooseRace(*daily->races[0], daily);
    return challenge;
  }
  static Row<DChainEvent> StartChainEvent() {
    const Row<DChainEvent> event = Data_Events::ChainEvents().Item(0);
    Storage::User().ProgressData().AddEventInfo(engine::MakeShared<ChainEventInfo>(event));
    return event;
  }
  static void CompleteMission() {  // completes a mission that ends with a dialogue
    const Row<DMission> row = Data_Missions::StoryMissions().Campaign_Chapter02_Mission_05();
    const auto mission = engine::MakeShared<MissionData>(/*slot=*/0, row, /*seed=*/1, /*difficulty=*/0.f);
    mission->SetProgress(mission->Required());
    Storage::User().ProgressData().currentMission = mission;
  }
  static void SkipTutorials() { Storage::User().TutorialData().ForceSetAllTutorialProgressComplete(); }
  static void AnswerConsent(bool hasConsented) {  // answers whether the player agrees to adverts
    Storage::User().SettingsData().SetGDPRConsent({.hasConsentedTerms = hasConsented, .hasSeenUnderageShopMessage = true}, {});
  }
  static void AllowAdverts() {
    AdsManager::Init();
    SkipTutorials();
    AnswerConsent(true);
  }

  // ---- the end of the race

  static engine::Ref<KovraEngine::DriftCar> MakeFinisher(const std::string& name, int place) {
    constexpr int performanceIndex = 500;
    const engine::Ref<engine::SceneObject> object = engine::SceneObject::Create(name);
    object->SetActive(false);  // the results only need the car's data
    const engine::Ref<KovraEngine::DriftCar> car = object->Add<KovraEngine::DriftCar>();
    const int userID = place + 10;  // differs from the player's id
    car->ghost = engine::MakeShared<DGhost>(userID, name, DGhost::Descriptor("Car=mini"), performanceIndex);
    car->ghost->lapTime = 59 + float(place);  // the winner needs a minute
    car->FinishPosition = place - 1;
    car->finalDriverType = KovraEngine::DriftCar::DRIVERTYPE::AI;
    return car;
  }
  struct Outcome {
    int place = 1;
    bool isWon = false;  // independent of the place, since each race has goals of its own
    int racers = 6;
    bool isWreck = false;
  };
  // If the race screen is open, the results open by themselves. Otherwise use ShowResults.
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
  // Ends the race, and creates the results without the screens around them.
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
    const Row<DRace> distanceRace =
        *std::ranges::find_if(event->races, [](Row<DRace> candidate) { return candidate->IsModeEndlessDistance(); });
    ChooseRace(*distanceRace, event);
    for (int i = 0; i < checkpoints; ++i) LevelGoalCheck::RegisterCheckpoint();
    ShowResults({.isWon = true});
  }

  // ---- what ShowResults has created

  engine::Ref<engine::SceneObject> ScreenObject() const { return module->object->Parent(); }
  engine::Ref<engine::SceneObject> Part(const std::string& name) const { return ScreenObject()->FindDescendant(name); }
  engine::Ref<KovraButton> Button(const std::string& name) const { return Part(name)->Get<KovraButton>(); }
  engine::Box BoxOf(const std::string& name) const { return BoxOnScreen(RectOf(*Part(name))); }
  void Close() const { ScreenObject()->Destroy(); }
  void Press(std::initializer_list<const char*> names) const {  // one after the other
    for (const char* name : names) {
      world::Play(allAnimations);
      ASSERT_TRUE(Button(name)->object->IsActive()) << name;
      ASSERT_TRUE(Button(name)->IsInteractable()) << name;
      Button(name)->onClick();
    }
    world::Play(allAnimations);
  }
  std::string ResultText(const std::string& result) const {
    return Part(result)->FindDescendant("Number")->Get<engine::TextLabel>()->Text();
  }
  std::string AllTexts() const {
    std::string texts;
    for (const std::string& text : Texts(module->object)) texts += text + "|";
    return texts;
  }
};
