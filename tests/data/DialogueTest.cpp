#include <gtest/gtest.h>
#include "game/data/sheets/series/SeriesDialogueSets.h"
#include "game/data/sheets/ui/CarChallengeConvoPopup.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/data/sheets/ui/RaceConvoPopup.h"
#include "game/data/sheets/ui/TutorialPopup.h"

using Type = DConvoData::eConversationType;

TEST(Dialogue, MessagesOnlyHaveButtonsWithText) {
  DMessageData message;
  message.en = "Title|Body|OK| |";  // the texts of two further buttons are missing
  EXPECT_EQ(message.Title() + message.Body() + message.enConfirm(), "TitleBodyOK");
  EXPECT_TRUE(message.HasConfirmButton());
  EXPECT_FALSE(message.HasCancelButton());
  EXPECT_FALSE(message.HasOtherButton());
}

TEST(Dialogue, StepsOfTheSameStyleShareAPopup) {
  const struct {
    Type shown, next;
    bool match;
  } cases[] = {{Type::DarkBottom, Type::DarkTop, true}, {Type::SmallTop, Type::SmallMiddle, true},
      {Type::TutorialTop, Type::TutorialBottom, true}, {Type::Full, Type::Full, true}, {Type::ArrowOnly, Type::ArrowOnly, true},
      {Type::Full, Type::SmallTop, false}, {Type::DarkTop, Type::TutorialTop, false}, {Type::ArrowOnly, Type::TutorialTop, false}};
  for (auto& c : cases) {
    DConvoData step;
    step.conversationType = c.shown;
    EXPECT_EQ(step.DoConvoTypesMatch(c.next), c.match) << int(c.shown) << " " << int(c.next);
  }
  const DConvoData tutorial("Drift!");  // a text alone becomes a hint of the tutorial by Wrenna
  EXPECT_EQ(tutorial.Body(), "Drift!");
  EXPECT_EQ(tutorial.storyCharacter->id, Data_UI::Character().Char_Wrenna()->id);
  EXPECT_FLOAT_EQ(tutorial.PositionOffset(), .8f);  // near the top of the screen
}

TEST(Dialogue, LinesAreFoundById) {
  const std::string tutorial = Data_UI::TutorialPopup().Item(4)->id, race = Data_UI::RaceConvoPopup().Item(0)->id;
  EXPECT_EQ(DConvoData::FindConversation(tutorial)->id, tutorial);
  EXPECT_EQ(DConvoData::FindConversation(race)->id, race);
  // FindConversation leaves out the conversations of car challenges.
  EXPECT_EQ(DConvoData::FindConversation(Data_UI::CarChallengeConvoPopup().Item(0)->id), nullptr);
  EXPECT_EQ(DConvoData::FindConversation(""), nullptr);

  const Row<DSeriesDialogueSet> set = Data_Series::SeriesDialogueSets().Item(0);
  ASSERT_TRUE(set->GetStartDialogue());
  EXPECT_EQ(set->GetStartDialogue()->id, set->startDialogue);
  EXPECT_EQ(set->GetStartDialogue()->Character()->id, set->GetStartDialogue()->storyCharacter);
  EXPECT_EQ(set->GetWinDialogue(), nullptr);  // there is no dialogue after a win
}
