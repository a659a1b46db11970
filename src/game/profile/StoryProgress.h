#pragma once
#include <algorithm>
#include <string>
#include "engine/core/OrderedMap.h"
#include "engine/core/Value.h"
#include "game/data/missions/DMissionArc.h"
#include "game/data/missions/DMissionDialogue.h"

// The player's progress in the story arcs, and the relationships with the characters who give missions. Part of UserMissionsData.
// An arc consists of chapters, and a chapter of story missions. Some filler missions may have to be done between two story
// missions.
class StoryProgress {
 public:
  // ---- arcs
  int GetMissionArcChapter(Row<DMissionArc> arc) const { return arcs.chapters.Get(arc); }     // from 0
  int GetMissionArcProgress(Row<DMissionArc> arc) const { return arcs.progress.Get(arc); }    // completed missions of the chapter
  int GetNumberOfFillersForArc(Row<DMissionArc> arc) const { return arcs.fillers.Get(arc); }  // due before the story continues
  void SetMissionArcChapter(Row<DMissionArc> arc, int chapter);  // also returns to the chapter's first mission
  void SetMissionArcProgress(Row<DMissionArc> arc, int progress) { arcs.progress[arc->id] = progress; }
  void SetFillersForArc(Row<DMissionArc> arc, int fillers) { arcs.fillers[arc->id] = fillers; }
  bool IsMissionArcActive(Row<DMissionArc> arc) const;                         // false once its story is complete
  Row<DMissionArcChapter> GetMissionArcLevelData(Row<DMissionArc> arc) const;  // the current chapter; null if the arc isn't active

  // ---- relationships with characters
  static constexpr int maxCharacterPoints = 100;
  int GetCharacterProgressPoints(const std::string& character) const;  // 0 to maxCharacterPoints
  DMissionDialogue::eRelationship GetCharacterProgress(const std::string& character) const;

 protected:
  enum class MissionEnd { Completed, Skipped };
  // Advances the arc to which the mission belongs, if any. Returns the changes for the server, which are null if there are none:
  //   {"<arc>": {"chapter": 2, "progress": 1, "fillers": 3}}
  engine::Value AdvanceArc(const DMission& mission, MissionEnd end);
  void ParseStories(const engine::Value& missionsMeta);

  void LoadStories();
  void SaveStories() const;
  static void DeleteStories();

  struct Counts : engine::OrderedMap<std::string, int> {  // by id
    int Get(const DData* row) const;                      // 0 if there is none; never negative
  };
  struct Arcs {
    Counts chapters;
    Counts progress;
    Counts fillers;
  } arcs;

 private:
  void ChangeFillers(Row<DMissionArc> arc, int difference, engine::Value& changes);
  void CompleteStoryMission(Row<DMissionArc> arc, const DMissionArcChapter& chapter, engine::Value& changes);

  Counts characterRelations;  // points
};
