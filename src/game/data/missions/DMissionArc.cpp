#include "game/data/missions/DMissionArc.h"
#include "core/QuonLog.h"
#include "game/data/DCopy.h"

// The errors for a mission that two arcs, or two chapters of an arc, contain. {0}: the mission, {1}: the arc or chapter that has it
// already, {2}: the arc that is being linked
struct MissionConflicts {
  const char* betweenArcs;
  const char* betweenChapters;
};
static constexpr MissionConflicts storyMissionConflicts{
    .betweenArcs = "Story Mission {0} already belongs to arc {1} but is wanted by arc {2}",
    .betweenChapters = "Story Mission {0} already is a story mission of {1} but is wanted by arc {2}"};
static constexpr MissionConflicts fillerMissionConflicts{
    .betweenArcs = "Filler Mission {0} already belongs to arc {1} but is wanted by arc {2}",
    .betweenChapters = "Filler Mission {0} already is a filler missions of {1} but is wanted by arc {2}"};

static void LinkMissions(
    const std::vector<Row<DMission>>& missions, DMissionArc& arc, DMissionArcChapter& chapter, const MissionConflicts& conflicts) {
  for (Row<DMission> mission : missions) {
    const Row<DMissionArc> oldArc = mission->missionArc;
    const Row<DMissionArcChapter> oldChapter = mission->missionArcChapter;
    if (oldArc && oldArc != &arc) {
      QuonLog::LogError(DCopy::GetVars(conflicts.betweenArcs, mission->id, oldArc->id, arc.id));
    } else if (oldChapter && oldChapter != &chapter) {
      QuonLog::LogError(DCopy::GetVars(conflicts.betweenChapters, mission->id, oldChapter->id, arc.id));
    }
    mission->missionArc = &arc;
    mission->missionArcChapter = &chapter;
  }
}

// If two arcs contain the same chapter or mission, the later arc gets it. An arc can find its own links here, since a reload of its
// sheet calls Init again.
void DMissionArc::Init() {
  DData::Init();
  for (Row<DMissionArcChapter> chapter : chapters) {
    if (chapter->missionArc && chapter->missionArc != this)
      QuonLog::LogError(DCopy::GetVars(
          "Arc level {0} already belongs to arc {1} but is wanted by arc {2}", chapter->id, chapter->missionArc->id, id));
    chapter->missionArc = this;
    LinkMissions(chapter->storyMissions, *this, *chapter, storyMissionConflicts);
    LinkMissions(chapter->fillerMissions, *this, *chapter, fillerMissionConflicts);
  }
}
