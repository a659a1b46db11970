#pragma once
#include <algorithm>
#include <initializer_list>
#include <set>
#include <string>
#include "engine/core/Assets.h"
#include "engine/interface/Pointer.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/missions/MissionData.h"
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
#include "ui/dialogue/ConversationPopup.h"
#include "ui/results/GameEndScreen.h"

// The results of a mission's race against rivals, with a given finishing position.
struct Results : Interface {
  Row<DRace> race;
  StatsTrackingManager stats;
  engine::Ref<UI::EndResultsModule> module;

  Results() {
    engine::Templates::SetText("screens/GameEndScreen", engine::ReadAsset("templates/screens/GameEndScreen.json"));
    const Row<DMission> mission = Data_Missions::StoryMissions().Item(0);
    race = mission->race.Get();
    race->gameMode = mission;
    race->raceMode = DRace::eRaceMode::RaceAI;
    race->requiredTakedowns = 0;
    race->requiredPlacement = 1;
    race->carOverride = "Car=mini";
    race->SetAsCurrentRace(1);
    auto& statistics = Data_Gameplay::StatsTracking();
    // Drift and close calls earn 100 and 20 cash.
    stats.SetStat(statistics.DriftTime(), 10);
    stats.SetStat(statistics.CloseCalls(), 2);
    stats.SetStat(statistics.AirTime(), 0);
  }
  static engine::Ref<KovraEngine::DriftCar> Finisher(const std::string& name, int place) {
    const engine::Ref<engine::SceneObject> object = engine::SceneObject::Create(name);
    object->SetActive(false);
    const engine::Ref<KovraEngine::DriftCar> car = object->Add<KovraEngine::DriftCar>();
    car->ghost = engine::MakeShared<DGhost>(place + 10, name, DGhost::Descriptor("Car=mini"), 500);
    car->ghost->lapTime = 60 + float(place);
    car->FinishPosition = place;
    car->finalDriverType = KovraEngine::DriftCar::DRIVERTYPE::AI;
    return car;
  }
  void RaceInVersus() {
    race = Data_Gameplay::VersusRaces().Item(0);
    race->gameMode = Data_Gameplay::Versus().Versus_4p();
    race->carOverride = "Car=mini";
    race->SetAsCurrentRace(1);
  }
  void Begin(DRace& run) {
    run.carOverride = "Car=mini";
    run.gameMode = race->gameMode;
    run.SetAsCurrentRace(1);
    LevelGoalCheck::SetGoalParams(&run);
  }
  struct Outcome {
    int place = 0;  // from 0
    bool isWon = false;
    int racers = 6;
    bool isWreck = false;
  };
  void EndRace(const Outcome& outcome) {
    LevelGoalCheck::SetLastRaceResult(outcome.isWon ? ENUM_RaceResultType::Won : ENUM_RaceResultType::Failed);
    UI::GameEndScreen::Cars racers;
    for (int i = 0; i < outcome.racers; ++i) racers.push_back(Finisher("Rival" + std::to_string(i), i));
    const engine::Ref<KovraEngine::DriftCar> player = racers[size_t(outcome.place)];
    player->IsPlayer = true;
    player->DidCrash = outcome.isWreck;
    UI::GameEndScreen::OpenGameOver(stats, racers, player, outcome.isWreck);
  }
  // Ends the race, and creates only the results screen.
  void Finish(const Outcome& outcome) {
    EndRace(outcome);
    const engine::Ref<engine::SceneObject> screen = engine::Templates::Make("screens/GameEndScreen", root->Child("Canvas"));
    module = screen->FindDescendant("Results")->Get<UI::EndResultsModule>();
    module->SetVisible(true, Transition::Instant);
  }
  static void CompleteMission() {  // one with a dialogue at its end
    const auto mission = engine::MakeShared<MissionData>(0, Data_Missions::StoryMissions().Campaign_Chapter02_Mission_05(), 1, 0.f);
    mission->SetProgress(mission->Required());
    Storage::User().ProgressData().currentMission = mission;
  }
  static void AllowAdverts() {
    AdsManager::Init();
    Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
    Storage::User().SettingsData().SetGDPRConsent({.hasConsentedTerms = true, .hasSeenUnderageShopMessage = true}, {});
  }
  void Press(std::initializer_list<const char*> names) const {  // one after the other
    for (const char* next : names) {
      world::Play(7);
      const engine::Ref<KovraButton> button = module->object->Parent()->FindDescendant(next)->Get<KovraButton>();
      ASSERT_TRUE(button->object->IsActive()) << next;
      ASSERT_TRUE(button->IsInteractable()) << next;
      button->onClick();
    }
    world::Play(7);
  }
  engine::Shared<ChallengeInfo> StartDailyRun(Row<DChallenge> daily) {
    const auto challenge = engine::MakeShared<ChallengeInfo>(daily);
    Storage::User().ProgressData().AddEventInfo(challenge);
    race = daily->races[0];
    race->gameMode = daily;
    race->carOverride = "Car=mini";
    race->SetAsCurrentRace(1);
    LevelGoalCheck::SetGoalParams(race);
    return challenge;
  }
  void FinishDistanceRun(int checkpoints) {
    const Row<DChainEvent> event = Data_Events::ChainEvents().Item(0);
    Storage::User().ProgressData().AddEventInfo(engine::MakeShared<ChainEventInfo>(event));
    event->distanceCheckpointsCash = {100, 150};  // the last value applies to all further checkpoints
    race = *std::ranges::find_if(event->races, [](Row<DRace> race) { return race->IsModeEndlessDistance(); });
    race->gameMode = event;
    race->SetAsCurrentRace(1);
    LevelGoalCheck::SetGoalParams(race);
    for (int i = 0; i < checkpoints; ++i) LevelGoalCheck::RegisterCheckpoint();
    Finish({.isWon = true});
  }
  std::string ResultText(const std::string& result) const {
    return module->object->FindDescendant(result)->FindDescendant("Number")->Get<engine::TextLabel>()->Text();
  }
  std::string Texts() const {  // all visible texts
    std::string texts;
    for (auto& label : module->object->All<engine::TextLabel>(engine::Scope::Descendants)) texts += label->Text() + "|";
    return texts;
  }
};
