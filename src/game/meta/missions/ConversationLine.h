#pragma once
#include <concepts>
#include "engine/core/Pointers.h"
#include "game/data/dialogue/DConvoData.h"
#include "game/data/dialogue/DDialogue.h"

class MissionData;

// What is said to the player: a row of the conversation sheets, or a dialogue, perhaps one about a mission. Each names the
// line that follows it.
struct ConversationLine {
  Row<DConvoData> convo;
  Row<DDialogue> dialogue;
  engine::Shared<MissionData> mission;

  ConversationLine() = default;
  template <std::derived_from<DConvoData> T> ConversationLine(Row<T> row) : convo(row) {}
  template <std::derived_from<DDialogue> T> ConversationLine(Row<T> row) : dialogue(row) {}
  ConversationLine(engine::Shared<MissionData> mission, Row<DDialogue> dialogue)
      : dialogue(dialogue), mission(std::move(mission)) {}
  explicit operator bool() const { return convo || dialogue; }

  ConversationLine Next() const;           // none after the last one
  Row<DStoryCharacter> Character() const;  // who speaks; none when unknown
  std::string Title() const;               // the mission's, or its own; "" for a dialogue alone
  std::string Body() const;
  std::string ButtonCopy() const;       // "": no button of its own
  DStoryCharacter::eMood Mood() const;  // by assets/moods.json, else by how it went and by the words
  bool IsOf(DConvoData::eConversationType type) const { return convo && convo->conversationType == type; }
};

// What is said during the look at the track that begins a race.
struct ShowcaseTalk {
  ConversationLine line;
  std::vector<std::string> params;  // for the numbered places of the texts
};
