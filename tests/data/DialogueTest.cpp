/*
 * Checks the rows behind popups and conversations, and the lines that open the races of a series.
 * Some tests fill a data object by hand and ask what it derives from its fields, while the others
 * look up rows in the game's sheets. No test here changes a sheet, so none depends on another.
 */
#include <gtest/gtest.h>
#include "game/data/sheets/series/SeriesDialogueSets.h"
#include "game/data/sheets/ui/CarChallengeConvoPopup.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/data/sheets/ui/RaceConvoPopup.h"
#include "game/data/sheets/ui/TutorialPopup.h"

TEST(Dialogue, MessagesOnlyHaveButtonsWithText) {
  DMessageData message;
  // Vertical bars separate the parts. The fourth part is a single blank and the fifth is empty, so
  // both kinds of missing text are covered, and neither may produce a button.
  message.en = "Title|Body|OK| |";  // the texts of two further buttons are missing
  EXPECT_EQ(message.Title(), "Title");
  EXPECT_EQ(message.Body(), "Body");
  EXPECT_EQ(message.enConfirm(), "OK");
  EXPECT_TRUE(message.HasConfirmButton());
  EXPECT_FALSE(message.HasCancelButton());
  EXPECT_FALSE(message.HasOtherButton());
}

// ---- conversations

TEST(Dialogue, StepsOfTheSameStyleShareAPopup) {
  using Type = DConvoData::eConversationType;
  // Position doesn't matter within a style, so DarkBottom goes with DarkTop. The last three pairs
  // mix styles and need a new popup.
  const struct {
    Type shown;
    Type next;
    bool sharePopup;
  } cases[] = {
      {Type::DarkBottom, Type::DarkTop, true},
      {Type::SmallTop, Type::SmallMiddle, true},
      {Type::TutorialTop, Type::TutorialBottom, true},
      {Type::Full, Type::Full, true},
      {Type::ArrowOnly, Type::ArrowOnly, true},
      {Type::Full, Type::SmallTop, false},
      {Type::DarkTop, Type::TutorialTop, false},
      {Type::ArrowOnly, Type::TutorialTop, false},
  };
  for (const auto& [shown, next, sharePopup] : cases) {
    DConvoData step;
    step.conversationType = shown;
    EXPECT_EQ(step.DoConvoTypesMatch(next), sharePopup)
        << engine::EnumNames<Type>::Of(shown) << " " << engine::EnumNames<Type>::Of(next);
  }
}

TEST(Dialogue, ATextAloneBecomesAHintOfTheTutorial) {
  const DConvoData hint("Drift!");
  EXPECT_EQ(hint.Body(), "Drift!");
  EXPECT_EQ(hint.storyCharacter->id, Data_UI::Character().Char_Wrenna()->id);
  EXPECT_FLOAT_EQ(hint.PositionOffset(), .8f);  // near the top of the screen, which is at 1
}

TEST(Dialogue, ConversationsAreFoundInSeveralSheets) {
  const Row<DConvoData> ofTutorial = Data_UI::TutorialPopup().Item(4);  // any step
  const Row<DConvoData> ofRace = Data_UI::RaceConvoPopup().Item(0);
  const Row<DConvoData> ofCarChallenge = Data_UI::CarChallengeConvoPopup().Item(0);
  // The search gets only an id, so it must arrive at the very row that the id was taken from.
  EXPECT_EQ(DConvoData::FindConversation(ofTutorial->id), ofTutorial);
  EXPECT_EQ(DConvoData::FindConversation(ofRace->id), ofRace);
  EXPECT_EQ(DConvoData::FindConversation(ofCarChallenge->id), nullptr) << "the search leaves out this sheet";
  EXPECT_EQ(DConvoData::FindConversation(""), nullptr);
}

// ---- series

TEST(Dialogue, RacesOfASeriesBeginWithALineOfACharacter) {
  for (const Row<DSeriesDialogueSet> set : Data_Series::SeriesDialogueSets()) {
    const Row<DDialogue> line = set->GetStartDialogue();
    // The next lines dereference the line, so a missing one has to end the test here.
    ASSERT_TRUE(line) << set->id;
    EXPECT_EQ(line->id, set->startDialogue);
    EXPECT_TRUE(line->Character()) << line->id;
  }
}

TEST(Dialogue, SeriesCanLeaveOutADialogue) {
  // A set made by hand names no dialogue. The result is then null, which callers have to expect.
  DSeriesDialogueSet set;
  EXPECT_EQ(set.GetStartDialogue(), nullptr);
}
