#include "game/data/dialogue/DConvoData.h"
#include "game/data/races/DSeriesRace.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/DSpecialEvent.h"

using engine::Shared;

// ---- conversation

// Returns the explanation that a tutorial gives before its race; null if there is none, or if the player has heard it.
static Row<DConvoData> TutorialConversation(const DRace& race) {
  const auto isAtStep = [](Tutorial tutorial, int step) { return Tutorials().GetTutorialProgress(tutorial) == step; };
  const bool isVersusRace = race.gameMode && race.gameMode->GameMode() == eGameMode::Versus;
  auto& popups = Data_UI::TutorialPopup();
  if (race.IsModeDistance() && isAtStep(Tutorial::DailyDistance, DailyDistanceStep::DriveRace))
    return popups.Tutorial_DailyDistance_Start_03();
  if (race.IsModeEndlessTakedown() && isAtStep(Tutorial::EndlessTakedown, EndlessTakedownStep::DriveRace))
    return popups.Tutorial_EndlessTakedown_Start_02();
  if (isVersusRace && isAtStep(Tutorial::VersusRace1, VersusStep::DriveRace)) return popups.Tutorial_VersusInfo();
  return nullptr;
}

Row<DConvoData> DRace::GetPreRaceConvoData(Row<DRace> race) {
  if (!race) return nullptr;
  if (const Row<DConvoData> explanation = TutorialConversation(*race)) return explanation;
  if (auto* series = dynamic_cast<DSpecialEvent*>(race->gameMode.Get())) return series->GetRaceStartDialogue(race);
  return DConvoData::FindConversation(race->preRaceConvo);
}

// The first line that is spoken before a race. Mission, series and race define it in different classes.
struct StartLine {
  Row<DStoryCharacter> character;
  std::string trackShowcase;  // id of the shots of the track that are shown meanwhile; "": those of the race
};

static std::optional<StartLine> LineOf(Row<DDialogue> line) {
  if (!line) return {};
  return StartLine{line->Character(), line->trackShowcaseOverride};
}

// Looks for the line in the current mission, else in the series, else in the race's own conversation.
static std::optional<StartLine> FindStartLine(Row<DRace> race) {
  if (const Shared<MissionData> mission = Progress().currentMission) return LineOf(mission->GetMissionStartDialogue());
  if (const auto* seriesRace = dynamic_cast<DSeriesRace*>(race.Get()))
    return LineOf(seriesRace->dialogueSet ? seriesRace->dialogueSet->GetStartDialogue() : nullptr);
  const Row<DConvoData> line = DRace::GetPreRaceConvoData(race);
  if (!line) return {};
  return StartLine{line->storyCharacter, line->trackShowcaseOverride};
}

// ---- the character who explains the objective

// Returns the id of the character. "": none is set, so the first speaker explains the objective.
static std::string ObjectiveCharacterId(Row<DRace> race) {
  if (const Shared<MissionData> mission = Progress().currentMission) return mission->Mission()->objectiveCharacter;
  const bool hasOwnCharacter = race && !dynamic_cast<DSeriesRace*>(race.Get());
  return hasOwnCharacter ? race->objectiveCharacter : "";
}

Row<DStoryCharacter> DRace::GetRaceObjectiveCharacter(Row<DRace> race) {
  return GetRaceObjectiveCharacter(race, Data_UI::Character().Char_Wrenna());
}
Row<DStoryCharacter> DRace::GetRaceObjectiveCharacter(Row<DRace> race, Row<DStoryCharacter> fallbackCharacter) {
  Row<DStoryCharacter> character;
  if (const std::string id = ObjectiveCharacterId(race); !id.empty()) character = Data_UI::Character().Item(id);
  else if (const auto line = FindStartLine(race)) character = line->character;
  return character ? character : fallbackCharacter;
}

// ---- shots of the track

bool DRace::TryGetTrackShowcaseTemplateId(Row<DRace> race, std::string& templateId, bool& requiresShowcase) {
  templateId.clear();
  requiresShowcase = false;
  if (!race) return false;
  if (const auto line = FindStartLine(race)) {
    requiresShowcase = true;
    templateId = line->trackShowcase;
  }
  if (templateId.empty()) templateId = race->trackShowcaseOverride;
  return !templateId.empty();
}
