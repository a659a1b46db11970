#include "game/data/missions/DMissionArc.h"
#include "core/QuonLog.h"

// A chapter or mission claimed by two arcs belongs to the last one. Reloading the sheet calls this again for the same arc.
static void LogOwnershipConflict(const std::string& description, const std::string& owner, const DMissionArc& arc) {
  QuonLog::LogError(description + " " + owner + " but is wanted by arc " + arc.id);
}

static void Claim(DMissionArc& arc, DMissionArcChapter& chapter, const std::vector<Row<DMission>>& missions,
    const std::string& kind, const std::string& relation) {
  for (Row<DMission> mission : missions) {
    const std::string name = kind + " Mission " + mission->id + " already ";
    if (mission->missionArc && mission->missionArc != &arc)
      LogOwnershipConflict(name + "belongs to arc", mission->missionArc->id, arc);
    else if (mission->missionArcChapter && mission->missionArcChapter != &chapter)
      LogOwnershipConflict(name + relation, mission->missionArcChapter->id, arc);
    mission->missionArc = &arc;
    mission->missionArcChapter = &chapter;
  }
}

void DMissionArc::Init() {
  DData::Init();
  for (Row<DMissionArcChapter> chapter : chapters) {
    if (chapter->missionArc && chapter->missionArc != this)
      LogOwnershipConflict("Arc level " + chapter->id + " already belongs to arc", chapter->missionArc->id, *this);
    chapter->missionArc = this;
    Claim(*this, *chapter, chapter->storyMissions, "Story", "is a story mission of");
    Claim(*this, *chapter, chapter->fillerMissions, "Filler", "is a filler missions of");
  }
}
