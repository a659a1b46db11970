#include "game/meta/missions/ConversationLine.h"
#include <unordered_map>
#include "engine/core/Assets.h"
#include "engine/core/Value.h"
#include "game/meta/missions/MissionData.h"

ConversationLine ConversationLine::Next() const {
  if (dialogue) return {mission, dialogue->FindDialogue(dialogue->nextConvo)};
  return convo ? DConvoData::FindConversation(convo->nextConvo) : nullptr;
}
Row<DStoryCharacter> ConversationLine::Character() const {
  if (dialogue) return dialogue->Character();
  return convo ? convo->storyCharacter : nullptr;
}

std::string ConversationLine::Title() const {
  if (mission) return mission->Mission()->NameSplit();
  return convo ? convo->Title() : "";
}
std::string ConversationLine::Body() const {
  if (dialogue) return dialogue->NameSplit();
  return convo ? convo->Body() : "";
}
std::string ConversationLine::ButtonCopy() const {
  if (dialogue) return dialogue->GetCopySplit(1, false);
  return convo ? convo->GetCopySplit(2, false) : "";
}

// ---- mood

using eMood = DStoryCharacter::eMood;

static const std::unordered_map<std::string, eMood>& KnownMoods() {
  static const std::unordered_map<std::string, eMood> known = [] {
    std::unordered_map<std::string, eMood> found;
    const engine::Value file = engine::ReadJson(engine::ReadAsset("moods.json"));
    for (auto& [mood, ids] : file.AsMap())
      for (const engine::Value& id : ids.AsList()) found[id.AsText()] = engine::EnumNames<eMood>::Find(mood).value();
    return found;
  }();
  return known;
}

DStoryCharacter::eMood ConversationLine::Mood() const {
  const std::string words = dialogue ? dialogue->GetCopySplit(0, true) : convo ? convo->GetCopySplit(1, true) : "";
  if (words.empty()) return eMood::Calm;  // the line only shows a character's file
  const auto known = KnownMoods().find(dialogue ? dialogue->id : convo->id);
  if (known != KnownMoods().end()) return known->second;
  if (dialogue && dialogue->state == DDialogue::eState::Lose) return eMood::Sorry;
  if (dialogue && dialogue->state == DDialogue::eState::Win) return eMood::Glad;
  if (words.find("color=\"red\"") != words.npos) return eMood::Grave;  // dangers are written in red
  if (words.ends_with('?')) return eMood::Asking;
  return words.find('!') != words.npos ? eMood::Glad : eMood::Calm;
}
