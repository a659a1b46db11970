/*
 * Opens the tooltip and the popups that tell a player what cases contain, and checks where they
 * appear, what they say and how they close. The events come from the first rows of the data
 * sheets, so no case has to be won first. A challenge and a series go through the same
 * CaseInfoPopup but must fill it differently, which the last tests compare.
 */
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/series/Series.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/Popup.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "tests/VisibleGraphics.h"
#include "tests/ui/cases/CaseOwner.h"
#include "ui/cases/CaseInfoTooltip.h"
#include "ui/cases/CasePrizesPopup.h"
#include "ui/unreleased/CaseInfoPopup.h"

using namespace engine;
using namespace world;
using testing::Contains, testing::Not;
using UI::Popups::CaseInfoItem, UI::Popups::CaseInfoPopup, UI::Popups::CasePrizesPopup;

namespace {

// ---- the tooltip

TEST_F(CaseOwner, TheTooltipOfACaseStaysOnTheScreen) {
  constexpr float caseY = 900;  // pixels
  constexpr float margin = 20;  // pixels
  // Near the left edge, in the middle and near the right edge. Only 20 pixels from an edge, a
  // tooltip centred on the case would stick out, so it has to move aside.
  for (const float caseX : {margin, middle.x, portraitScreen.x - margin}) {
    SCOPED_TRACE(caseX);
    const auto tooltip = UI::CaseInfoTooltipManager::Show(
        *Data_Common::SlotCases().Rare(), {caseX, caseY, 0}, screens->Canvas()->object, UI::CaseInfoTooltip::Direction::Up);
    Play(1);
    const Box box = BoxOnScreen(tooltip->rect);
    EXPECT_GE(box.min.x, 0);
    EXPECT_LE(box.max.x, portraitScreen.x);
    // The tooltip opens upwards, so its lower edge has to be at the height of the case.
    EXPECT_NEAR(box.min.y, caseY, 1) << "the tooltip doesn't stand on the case";
    // The pointer must stay at the case even when the box around it has moved aside.
    EXPECT_NEAR(tooltip->object->FindDescendant("PointerContainer")->Transform()->Position().x, caseX, 1);
    tooltip->Hide();
    Play(1);
  }
}

TEST_F(CaseOwner, ATapAnywhereClosesTheTooltip) {
  const auto tooltip = UI::CaseInfoTooltipManager::Show(
      *Data_Common::SlotCases().Rare(), Vector3(middle, 0), screens->Canvas()->object, UI::CaseInfoTooltip::Direction::Up);
  Play(1);
  // Without this, a tooltip that never opened would pass the check at the end.
  ASSERT_TRUE(tooltip->object->IsActive());
  Tap({middle.x, 300});
  Play(1);
  // The closed tooltip is only inactive here: its object can still be read.
  EXPECT_FALSE(tooltip->object->IsActive());
}

// ---- the prizes of a challenge

Shared<EventInfo> FirstChallenge() { return MakeShared<ChallengeInfo>(Data_Gameplay::Challenges().Item(0)); }

TEST_F(CaseOwner, EachTapOnAPrizeShowsItsContents) {
  const auto popup = CasePrizesPopup::ShowCasePrizesPopup(FirstChallenge());
  ASSERT_TRUE(popup);
  Play(1);
  const auto prizes = popup->object->All<CaseInfoItem>(Scope::Descendants);
  // With fewer than two prizes, the first and the last would be the same, and no tap would change
  // from one to another.
  ASSERT_GT(prizes.size(), 1u);
  for (const auto& prize : {prizes.front(), prizes.back(), prizes.front()}) {  // the first tooltip can be opened again
    Tap(PointerDispatcher::CenterOf(*prize->object));
    Play(.5);
    // Searched again after each tap, since the tooltip may be a new object each time.
    const auto tooltip = SceneObject::FindInScenes<UI::CaseInfoTooltip>();
    ASSERT_TRUE(tooltip);
    EXPECT_TRUE(tooltip->object->IsActive());
    EXPECT_TRUE(prize->object->Get<RawImage>(Scope::Descendants)->GetTexture()) << "the prize has lost its picture";
  }
  popup->object->FindDescendant("CloseButton")->Get<KovraButton>()->Press();
  Play(1);
  // The reference was valid above and is never assigned again, so it is empty only because the
  // popup no longer exists.
  EXPECT_FALSE(popup);
  EXPECT_FALSE(SceneObject::FindInScenes<UI::CaseInfoTooltip>()) << "the tooltip is still visible";
}

TEST_F(CaseOwner, EachPrizeHasAPicture) {
  const auto popup = CasePrizesPopup::ShowCasePrizesPopup(FirstChallenge());
  ASSERT_TRUE(popup);
  Play(1);
  // Covers all raw images in the popup, and the path in the message tells which one is empty.
  for (auto& picture : popup->object->All<RawImage>(Scope::Descendants))
    EXPECT_TRUE(picture->GetTexture()) << picture->object->Path();
}

TEST_F(CaseOwner, WithoutAnEventThereAreNoPrizesToShow) {
  EXPECT_FALSE(CasePrizesPopup::ShowCasePrizesPopup(/*event=*/nullptr));
  // Catches a popup that was opened although the call returned none.
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
}

// ---- the cases of an event, and how to win them

Shared<EventInfo> FirstSeries() { return MakeShared<SpecialEventInfo>(Data_Series::Series().Item(0)); }

// Gives the popup a second to appear. The result may be empty and isn't checked here.
Ref<CaseInfoPopup> OpenCaseInfo(const Shared<EventInfo>& event) {
  const auto popup = CaseInfoPopup::ShowCaseInfoPopup(event, {});
  Play(1);
  return popup;
}

TEST_F(CaseOwner, AChallengeHasACaseForEachGroupOfRanks) {
  const Shared<EventInfo> challenge = FirstChallenge();
  const auto popup = OpenCaseInfo(challenge);
  ASSERT_TRUE(popup);
  const std::vector<std::string> texts = Texts(popup->object);
  // The text contains the name of the game mode, so the expected text is built from the same event
  // that the popup was given.
  EXPECT_THAT(texts, Contains(UICopy::Popup_CaseInfo_Challenge_Leaderboard()->Vars(challenge->GameMode()->NameSplit())));
  EXPECT_THAT(texts, Not(Contains(UICopy::General_Incomplete()->copy())));
  EXPECT_FALSE(popup->object->All<CaseInfoItem>(Scope::Descendants).empty());
}

// The counterpart of the challenge above: the text about completing the race, a mark that this is
// still to be done, and no list of prizes.
TEST_F(CaseOwner, ASeriesHasASingleCaseThatIsStillToBeWon) {
  const auto popup = OpenCaseInfo(FirstSeries());
  ASSERT_TRUE(popup);
  const std::vector<std::string> texts = Texts(popup->object);
  EXPECT_THAT(texts, Contains(UICopy::Popup_CaseInfo_Race_Complete()->copy()));
  EXPECT_THAT(texts, Contains(UICopy::General_Incomplete()->copy()));
  EXPECT_TRUE(popup->object->All<CaseInfoItem>(Scope::Descendants).empty());
}

TEST_F(CaseOwner, ATapOnTheCaseOfAnEventShowsItsContents) {
  for (const Shared<EventInfo>& event : {FirstChallenge(), FirstSeries()}) {
    const auto popup = OpenCaseInfo(event);
    popup->object->FindDescendant("CaseButton")->Get<KovraButton>()->Press();
    Play(.5);
    EXPECT_TRUE(SceneObject::FindInScenes<UI::CaseInfoTooltip>()->object->IsActive());
    // Closes the popup before the next event's turn, so the search for a tooltip in the second
    // pass can't find the one of the first.
    popup->object->FindDescendant("CloseButton")->Get<KovraButton>()->Press();
    Play(1);
    EXPECT_FALSE(popup);
  }
}

}  // namespace
