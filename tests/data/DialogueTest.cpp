#include <gtest/gtest.h>
#include "game/data/sheets/series/SeriesDialogueSets.h"
#include "game/data/sheets/ui/CarChallengeConvoPopup.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/data/sheets/ui/RaceConvoPopup.h"
#include "game/data/sheets/ui/TutorialPopup.h"

using Look = DConvoData::eConversationType;

TEST(Dialogue, MessagesOnlyHaveButtonsWithText) {
  DMessageData message;
  message.en = "Title|Body|OK| |";  // the texts of two further buttons are missing
  EXPECT_EQ(message.Title() + message.Body() + message.enConfirm(), "TitleBodyOK");
  EXPECT_TRUE(message.HasConfirmButton());
  EXPECT_FALSE(message.HasCancelButton());
  EXPECT_FALSE(message.HasOtherButton());
}

TEST(Dialogue, StepsOfTheSameTypeShareAPopup) {
  const struct {
    Look shown, next;
    bool match;
  } cases[] = {{Look::DarkBottom, Look::DarkTop, true}, {Look::SmallTop, Look::SmallMiddle, true},
      {Look::TutorialTop, Look::TutorialBottom, true}, {Look::Full, Look::Full, true}, {Look::ArrowOnly, Look::ArrowOnly, true},
      {Look::Full, Look::SmallTop, false}, {Look::DarkTop, Look::TutorialTop, false}, {Look::ArrowOnly, Look::TutorialTop, false}};
  for (auto& c : cases) {
    DConvoData step;
    step.conversationType = c.shown;
    EXPECT_EQ(step.DoConvoTypesMatch(c.next), c.match) << int(c.shown) << " " << int(c.next);
  }
  const DConvoData tutorial("Drift!");
  EXPECT_EQ(tutorial.Body(), "Drift!");
  EXPECT_EQ(tutorial.storyCharacter->id, Data_UI::Character().Char_Wrenna()->id);
  EXPECT_FLOAT_EQ(tutorial.PositionOffset(), .8f);  // near the top of the screen
}

TEST(Dialogue, LinesAreFoundById) {
  const std::string tutorial = Data_UI::TutorialPopup().Item(4)->id, race = Data_UI::RaceConvoPopup().Item(0)->id;
  EXPECT_EQ(DConvoData::FindConversation(tutorial)->id, tutorial);
  EXPECT_EQ(DConvoData::FindConversation(race)->id, race);
  // Car challenges have a popup of their own.
  EXPECT_EQ(DConvoData::FindConversation(Data_UI::CarChallengeConvoPopup().Item(0)->id), nullptr);
  EXPECT_EQ(DConvoData::FindConversation(""), nullptr);

  const Row<DSeriesDialogueSet> set = Data_Series::SeriesDialogueSets().Item(0);
  ASSERT_TRUE(set->GetStartDialogue());
  EXPECT_EQ(set->GetStartDialogue()->id, set->startDialogue);
  EXPECT_EQ(set->GetStartDialogue()->Character()->id, set->GetStartDialogue()->storyCharacter);
  EXPECT_EQ(set->GetWinDialogue(), nullptr);  // there is no dialogue after a win
}
