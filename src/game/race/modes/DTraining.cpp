#include "game/race/modes/DTraining.h"
#include "game/data/Definitions.h"
#include "game/data/sheets/gameplay/TrainingRaces.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"

Row<DTraining> DTraining::Training() {
  static engine::Static<DTraining*> training{nullptr};  // reset to null when the game restarts and reloads the sheets
  if (!training) {
    auto newTraining = std::make_unique<DTraining>();
    newTraining->id = "Training";
    for (Row<DRace> race : Data_Gameplay::TrainingRaces()) newTraining->races.push_back(race);
    training = Definitions::Keep(std::move(newTraining)).Get();  // lives as long as the rows of the sheets
  }
  return training.value;
}

int DTraining::GetRaceIndex(Row<DRace> race) {
  const auto& trainingRaces = Training()->races;
  const auto found = std::ranges::find(trainingRaces, race);
  return found == trainingRaces.end() ? -1 : int(found - trainingRaces.begin());
}

void DTraining::Start(Row<DRace> race) {
  race->gameMode = Training();
  race->SetAsCurrentRace();
  race->StartRace();
}

void DTraining::OnRaceStartedReturned(Row<DServerCall> item, int error) {
  DGameMode::OnRaceStartedReturned(item, error);
  if (error != ErrorCode::NO_ERROR) return;
  const Row<DRace> race = Storage::User().ProgressData().currentRace;
  HideDialogue = race == previousRace;
  previousRace = race;
}
