#include "game/meta/missions/ConversationLine.h"
#include <unordered_map>
#include "engine/core/Assets.h"
#include "engine/core/Value.h"
#include "game/meta/missions/MissionData.h"

ConversationLine ConversationLine::Next() const {
  if (dialogue) return {mission, dialogue->FindDialogue(dialogue->nextConvo)};
  if (convo) return DConvoData::FindConversation(convo->nextConvo);
  return {};
}
Row<DStoryCharacter> ConversationLine::Character() const {
  if (dialogue) return dialogue->Character();
  return convo ? convo->storyCharacter : nullptr;
}

// ---- texts. A text in the sheets has several parts, separated by "|": "speech|button" in dialogues, and "title|speech|button" in
// conversations. NameSplit returns the first part, DescriptionSplit the second one, and InGameDisplaySplit the third one.

std::string ConversationLine::Title() const {
  if (mission) return mission->Mission()->NameSplit();
  return convo ? convo->Title() : "";
}
std::string ConversationLine::Body() const {
  if (dialogue) return dialogue->NameSplit();
  return convo ? convo->Body() : "";
}
std::string ConversationLine::ButtonCopy() const {
  if (dialogue) return dialogue->DescriptionSplit();
  return convo ? convo->InGameDisplaySplit() : "";
}

// ---- mood

using eMood = DStoryCharacter::eMood;

// Returns the moods in assets/moods.json, by the id of the line.
static std::unordered_map<std::string, eMood> ReadListedMoods() {
  std::unordered_map<std::string, eMood> moods;
  const engine::Value file = engine::ReadJson(engine::ReadAsset("moods.json"));
  for (auto& [mood, ids] : file.AsMap())
    for (const engine::Value& id : ids.AsList()) moods[id.AsText()] = engine::EnumNames<eMood>::Find(mood).value();
  return moods;
}

// Returns the English text of Body().
static std::string EnglishBody(const ConversationLine& line) {
  if (line.dialogue) return line.dialogue->GetEnglishSplit(/*index=*/0);
  return line.convo ? line.convo->GetEnglishSplit(/*index=*/1) : "";
}

static eMood MoodOfText(const std::string& text) {
  constexpr const char* dangerTag = "color=\"red\"";  // warnings are written in red
  if (text.find(dangerTag) != text.npos) return eMood::Grave;
  if (text.ends_with('?')) return eMood::Asking;
  return text.find('!') != text.npos ? eMood::Glad : eMood::Calm;
}

eMood ConversationLine::Mood() const {
  static const std::unordered_map<std::string, eMood> listedMoods = ReadListedMoods();
  const std::string text = EnglishBody(*this);
  if (text.empty()) return eMood::Calm;  // such as a line that only shows a character's dossier

  const auto listedMood = listedMoods.find(dialogue ? dialogue->id : convo->id);
  if (listedMood != listedMoods.end()) return listedMood->second;
  if (dialogue && dialogue->state == DDialogue::eState::Lose) return eMood::Sorry;
  if (dialogue && dialogue->state == DDialogue::eState::Win) return eMood::Glad;
  return MoodOfText(text);
}
