#pragma once
#include <string>
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/vehicle/physics/DriftCar.h"

// The race that has led to the results: its mode and its drivers. Nothing is driven; the functions only set up the data.

// ---- the race and its mode

// Makes this the current race, in which the game lends the player a Mini.
inline void ChooseRace(DRace& race, Row<DGameMode> mode) {
  race.gameMode = mode;
  race.carOverride = "Car=mini";
  race.SetAsCurrentRace(/*seedOverride=*/1);
  LevelGoalCheck::SetGoalParams(&race);
}

// Chooses a versus race for four players.
inline engine::Shared<VersusInfo> ChooseVersus() {
  const Row<DVersus> mode = Data_Gameplay::Versus().Versus_4p();
  const auto versus = engine::MakeShared<VersusInfo>(mode);
  Storage::User().ProgressData().AddEventInfo(versus);
  ChooseRace(*Data_Gameplay::VersusRaces().Item(0), mode);
  return versus;
}

inline engine::Shared<ChallengeInfo> ChooseChallenge(Row<DChallenge> daily) {
  const auto challenge = engine::MakeShared<ChallengeInfo>(daily);
  Storage::User().ProgressData().AddEventInfo(challenge);
  ChooseRace(*daily->races[0], daily);
  return challenge;
}

// Only starts the event. The test chooses one of its races.
inline Row<DChainEvent> StartChainEvent() {
  const Row<DChainEvent> event = Data_Events::ChainEvents().Item(0);
  Storage::User().ProgressData().AddEventInfo(engine::MakeShared<ChainEventInfo>(event));
  return event;
}

// Completes a mission after which two characters talk to the player.
inline void CompleteMission() {
  const Row<DMission> row = Data_Missions::StoryMissions().Campaign_Chapter02_Mission_05();
  const auto mission = engine::MakeShared<MissionData>(/*slot=*/0, row, /*seed=*/1, /*difficulty=*/0.f);
  mission->SetProgress(mission->Required());
  Storage::User().ProgressData().currentMission = mission;
}

// ---- the drivers

// Returns a Mini that has finished the race. The winner has taken a minute, and each further car a second more. place: from 1
inline engine::Ref<KovraEngine::DriftCar> MakeFinisher(const std::string& name, int place) {
  constexpr int firstUserID = 11;  // far from the ids that a test's server gives to the player
  constexpr int performanceIndex = 500;
  const engine::Ref<engine::SceneObject> object = engine::SceneObject::Create(name);
  object->SetActive(false);  // the results only need the car's data
  const engine::Ref<KovraEngine::DriftCar> car = object->Add<KovraEngine::DriftCar>();
  const int placeFromZero = place - 1;
  car->ghost = engine::MakeShared<DGhost>(firstUserID + placeFromZero, name, DGhost::Descriptor("Car=mini"), performanceIndex);
  car->ghost->lapTime = 60 + float(placeFromZero);
  car->FinishPosition = placeFromZero;
  car->finalDriverType = KovraEngine::DriftCar::DRIVERTYPE::AI;
  return car;
}
