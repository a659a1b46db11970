#include "game/data/missions/DMissionArc.h"
#include "core/QuonLog.h"

// Logs "Story Mission Drive_03 already belongs to arc Influencers but is wanted by arc Campaign".
static void LogConflict(const std::string& item, const std::string& relation, const std::string& owner, const DMissionArc& arc) {
  QuonLog::LogError(item + " already " + relation + " " + owner + " but is wanted by arc " + arc.id);
}

// Links the missions to the arc and its chapter. kind: "Story" or "Filler".
static void Claim(DMissionArc& arc, DMissionArcChapter& chapter, const std::vector<Row<DMission>>& missions,
    const std::string& kind, const std::string& relationToChapter) {
  for (Row<DMission> mission : missions) {
    const std::string name = kind + " Mission " + mission->id;
    const bool isInOtherArc = mission->missionArc && mission->missionArc != &arc;
    const bool isInOtherChapter = mission->missionArcChapter && mission->missionArcChapter != &chapter;
    if (isInOtherArc) LogConflict(name, "belongs to arc", mission->missionArc->id, arc);
    else if (isInOtherChapter) LogConflict(name, relationToChapter, mission->missionArcChapter->id, arc);
    mission->missionArc = &arc;
    mission->missionArcChapter = &chapter;
  }
}

// A chapter or mission in the lists of two arcs is reported as an error, and belongs to the later one. Reloading the sheet calls
// this function again for the same arc.
void DMissionArc::Init() {
  DData::Init();
  for (Row<DMissionArcChapter> chapter : chapters) {
    if (chapter->missionArc && chapter->missionArc != this)
      LogConflict("Arc level " + chapter->id, "belongs to arc", chapter->missionArc->id, *this);
    chapter->missionArc = this;
    Claim(*this, *chapter, chapter->storyMissions, "Story", "is a story mission of");
    Claim(*this, *chapter, chapter->fillerMissions, "Filler", "is a filler missions of");
  }
}
