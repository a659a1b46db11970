/*
 * Tracks the chapter, progress and due fillers of each arc by its id, and the points of each
 * character. When a mission ends, AdvanceArc moves these counters and collects the same changes
 * for the server. ParseStories goes the other way and overwrites them with the server's state.
 * Both change only the fields in memory, which SaveStories writes to Storage and LoadStories reads
 * back.
 */
#include "game/profile/StoryProgress.h"
#include "game/data/sheets/missions/MissionArcs.h"
#include "game/data/sheets/ui/Character.h"
#include "game/profile/Storage.h"

using engine::Value;

// A null row counts as not found, so the getters accept a null arc. The setters don't, since they
// use its id.
int StoryProgress::Counts::Get(const DData* row) const {
  const auto found = row ? find(row->id) : end();
  return found == end() ? 0 : std::max(0, found->second);
}

// ---- arcs

void StoryProgress::SetMissionArcChapter(Row<DMissionArc> arc, int chapter) {
  arcs.chapters[arc->id] = chapter;
  arcs.progress[arc->id] = 0;
}
// With 4 chapters, the indices 0 to 3 are active. Completing the last chapter leads to 4, which
// marks the arc as complete.
bool StoryProgress::IsMissionArcActive(Row<DMissionArc> arc) const { return GetMissionArcChapter(arc) < int(arc->chapters.size()); }
Row<DMissionArcChapter> StoryProgress::GetMissionArcLevelData(Row<DMissionArc> arc) const {
  return IsMissionArcActive(arc) ? arc->chapters[GetMissionArcChapter(arc)] : nullptr;
}

Value StoryProgress::AdvanceArc(const DMission& mission, MissionEnd end) {
  const Row<DMissionArc> arc = mission.missionArc;
  if (!arc || !mission.missionArcChapter) return {};

  Value changes;
  const bool isCompleted = end == MissionEnd::Completed;
  if (mission.IsStoryMission()) {
    // After some fillers, the next mission follows, or the same mission again if the player has skipped it.
    ChangeFillers(arc, isCompleted ? arc->fillersOnCompletingMission : arc->fillersOnSkippingMission, changes);
    if (isCompleted) CompleteStoryMission(arc, *mission.missionArcChapter, changes);
  } else if (isCompleted) {  // a filler
    // The position in the story stays the same; there is just one filler less to do.
    ChangeFillers(arc, -1, changes);
  } else {
    return {};  // another filler takes the place of the skipped one
  }
  return Value::Map{{arc->id, changes}};
}

void StoryProgress::ChangeFillers(Row<DMissionArc> arc, int difference, Value& changes) {
  if (!difference) return;
  // The stored number can drop below 0, but the getter limits it: 0 - 1 is stored as -1, yet is
  // sent as 0, and the next change starts from 0 again.
  SetFillersForArc(arc, GetNumberOfFillersForArc(arc) + difference);
  changes.Set("fillers", GetNumberOfFillersForArc(arc));
}

// Leads to the next mission of the chapter, or to the next chapter.
void StoryProgress::CompleteStoryMission(Row<DMissionArc> arc, const DMissionArcChapter& chapter, Value& changes) {
  // In a chapter of 4 missions, progress 2 leads to 3, which is sent as 4. Progress 3 leads to 4,
  // which completes the chapter.
  const int nextIndex = GetMissionArcProgress(arc) + 1;
  const bool isChapterComplete = nextIndex >= int(chapter.storyMissions.size());
  // The server counts chapters and missions from 1.
  if (isChapterComplete) {
    SetMissionArcChapter(arc, GetMissionArcChapter(arc) + 1);
    changes.Set("chapter", GetMissionArcChapter(arc) + 1);
  } else {
    SetMissionArcProgress(arc, nextIndex);
  }
  // Read again after both branches, because a new chapter has reset the progress to 0, which is
  // sent as 1.
  changes.Set("progress", GetMissionArcProgress(arc) + 1);
}

// ---- relationships with characters

int StoryProgress::GetCharacterProgressPoints(const std::string& character) const {
  const auto found = characterRelations.find(character);
  return found == characterRelations.end() ? 0 : found->second;
}
DMissionDialogue::eRelationship StoryProgress::GetCharacterProgress(const std::string& character) const {
  using enum DMissionDialogue::eRelationship;
  constexpr int familiarFrom = 33;  // points
  constexpr int friendsFrom = 66;
  const int points = GetCharacterProgressPoints(character);
  // 32 points are still Unfamiliar, 33 to 65 are Familiar, and 66 or more are Friends.
  if (points < familiarFrom) return Unfamiliar;
  return points < friendsFrom ? Familiar : Friends;
}

// ---- server responses

void StoryProgress::ParseStories(const Value& missionsMeta) {
  // The server counts chapters and missions from 1.
  const auto toIndex = [](const Value& number) { return int(std::max<int64_t>(number.AsLong(), 1) - 1); };
  for (auto& [id, state] : missionsMeta["missionsArcs"].AsMap()) {
    const Row<DMissionArc> arc = Data_Missions::MissionArcs().Item(id);
    // Arcs that aren't in the game's data are skipped. Those that the response doesn't mention
    // keep their counters.
    if (!arc) continue;
    // The chapter has to be set first, since this also resets the progress. In both numbers, 0 and
    // 1 give index 0.
    SetMissionArcChapter(arc, toIndex(state["chapter"]));
    SetMissionArcProgress(arc, toIndex(state["progress"]));
    SetFillersForArc(arc, state["fillers"].AsInt());
  }
  for (auto& [character, points] : missionsMeta["missionsCharacterRelations"].AsMap())
    if (Data_UI::Character().ContainsKey(character)) characterRelations[character] = points.AsInt();
}

// ---- local cache

void StoryProgress::LoadStories() {
  arcs.chapters = Storage::GetDict<Counts>("missions_arc_chapters");
  arcs.progress = Storage::GetDict<Counts>("missions_arc_progress");
  arcs.fillers = Storage::GetDict<Counts>("missions_arc_fillers");
  characterRelations = Storage::GetDict<Counts>("missions_char_progress");
}
void StoryProgress::SaveStories() const {
  // The keys must match those in LoadStories and DeleteStories.
  Storage::SetDict("missions_arc_chapters", arcs.chapters);
  Storage::SetDict("missions_arc_progress", arcs.progress);
  Storage::SetDict("missions_arc_fillers", arcs.fillers);
  Storage::SetDict("missions_char_progress", characterRelations);
}
// Being static, this removes only the stored entries; the counters in memory stay as they are.
void StoryProgress::DeleteStories() {
  for (const char* key : {"missions_arc_chapters", "missions_arc_progress", "missions_arc_fillers", "missions_char_progress"})
    Storage::DeleteDict(key);
}
