#include "game/meta/missions/ConversationLine.h"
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
