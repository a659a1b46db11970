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

// A text in the sheets has several parts, separated by "|": "speech|button" in dialogues, and "title|speech|button" in
// conversations. The functions whose names end in "Split" return one part each.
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

static const std::unordered_map<std::string, eMood>& KnownMoods() {
  static const std::unordered_map<std::string, eMood> moodsByID = [] {
    std::unordered_map<std::string, eMood> moods;
    const engine::Value file = engine::ReadJson(engine::ReadAsset("moods.json"));
    for (auto& [mood, ids] : file.AsMap())
      for (const engine::Value& id : ids.AsList()) moods[id.AsText()] = engine::EnumNames<eMood>::Find(mood).value();
    return moods;
  }();
  return moodsByID;
}

// Returns the English text of Body().
static std::string EnglishBody(const ConversationLine& line) {
  if (line.dialogue) return line.dialogue->GetEnglishSplit(0);
  return line.convo ? line.convo->GetEnglishSplit(1) : "";  // part 0 is the title
}

static eMood MoodOfText(const std::string& text) {
  constexpr const char* dangerTag = "color=\"red\"";  // warnings are written in red
  if (text.find(dangerTag) != text.npos) return eMood::Grave;
  if (text.ends_with('?')) return eMood::Asking;
  return text.find('!') != text.npos ? eMood::Glad : eMood::Calm;
}

// Returns the character's mood. The first rule that applies counts: a listed mood, the result of the race, the text.
DStoryCharacter::eMood ConversationLine::Mood() const {
  const std::string text = EnglishBody(*this);
  if (text.empty()) return eMood::Calm;  // such as a line that only shows a character's dossier
  const auto listedMood = KnownMoods().find(dialogue ? dialogue->id : convo->id);
  if (listedMood != KnownMoods().end()) return listedMood->second;
  if (dialogue && dialogue->state == DDialogue::eState::Lose) return eMood::Sorry;
  if (dialogue && dialogue->state == DDialogue::eState::Win) return eMood::Glad;
  return MoodOfText(text);
}
