#pragma once
#include <concepts>
#include <string>
#include <utility>
#include <vector>
#include "engine/core/Pointers.h"
#include "game/data/dialogue/DConvoData.h"
#include "game/data/dialogue/DDialogue.h"

class MissionData;

// A line that a character says to the player. It comes from one of two kinds of sheets: conversations (DConvoData), or dialogues
// before and after races (DDialogue). Each line refers to the next one.
struct ConversationLine {
  // Either convo or dialogue is set.
  Row<DConvoData> convo;
  Row<DDialogue> dialogue;
  engine::Shared<MissionData> mission;  // the mission in which the dialogue takes place; null outside of missions

  ConversationLine() = default;
  // Rows of both kinds of sheets convert implicitly, since callers pass either.
  template <std::derived_from<DConvoData> T> ConversationLine(Row<T> row) : convo(row) {}
  template <std::derived_from<DDialogue> T> ConversationLine(Row<T> row) : dialogue(row) {}
  ConversationLine(engine::Shared<MissionData> mission, Row<DDialogue> dialogue)
      : dialogue(dialogue), mission(std::move(mission)) {}
  explicit operator bool() const { return convo || dialogue; }

  ConversationLine Next() const;           // an empty line after the last one
  Row<DStoryCharacter> Character() const;  // the speaker; null if unknown
  std::string Title() const;               // title of the mission or the conversation; "" for other dialogues
  std::string Body() const;
  std::string ButtonCopy() const;       // "": no specific text
  DStoryCharacter::eMood Mood() const;  // from assets/moods.json, or else derived from the race's result or the text
  bool IsOf(DConvoData::eConversationType type) const { return convo && convo->conversationType == type; }
};

// A line with values for its placeholders, for the presentation of the track at the start of a race.
struct ShowcaseLine {
  ConversationLine line;
  std::vector<std::string> params;  // for the numbered placeholders of the texts
};
