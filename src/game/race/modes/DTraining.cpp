#include "game/race/modes/DTraining.h"
#include "game/data/Definitions.h"
#include "game/data/sheets/gameplay/TrainingRaces.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"

// Creates the mode in code, since it has no row in the data sheets.
static Row<DTraining> CreateTraining() {
  auto training = std::make_unique<DTraining>();
  training->id = "Training";
  for (Row<DRace> race : Data_Gameplay::TrainingRaces()) training->races.push_back(race);
  return Definitions::Keep(std::move(training));  // lives as long as the rows of the sheets
}

Row<DTraining> DTraining::Training() {
  static engine::Static<DTraining*> training{nullptr};  // reset to null when the game restarts and reloads the sheets
  if (!training) training = CreateTraining().Get();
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

void DTraining::OnRaceStartedReturned(Row<DServerCall> call, int error) {
  DGameMode::OnRaceStartedReturned(call, error);
  if (error != ErrorCode::SUCCESS) return;
  const Row<DRace> race = Progress().currentRace;
  HideDialogue = race == previousRace;
  previousRace = race;
}
