#include "app/ScreenSamples.h"
#include "data/sheets/missions/MissionRaces.h"
#include "data/sheets/missions/StoryMissions.h"
#include "ui/framework/UIScreenManager.h"
#include "ui/loading/LoadingScreen.h"

using namespace engine;

// A race against rivals, as a mission has it.
static Row<DRace> SampleRace() {
  Row<DRace> best;
  for (Row<DMission> mission : Data_Missions::StoryMissions()) {
    const Row<DMissionRace> race = mission->race;
    if (!race || race->raceMode != DRace::eRaceMode::RaceAI || (best && race->numberOfOpponents <= best->numberOfOpponents)) continue;
    race->gameMode = mission, best = race;
  }
  return best;
}

bool ShowSample(UIScreenType screen) {
  if (screen != UIScreenType::Loading) return false;
  const Row<DRace> race = SampleRace();
  race->carOverride = "Car=skylineR34";              // whatever the player has
  race->SetAsCurrentRace(1);
  UIScreenManager::GetScreen<LoadingScreen>(screen)->SetRaceData(race);
  UIScreenManager::ShowLoadingScreen(true, false);
  return true;
}
