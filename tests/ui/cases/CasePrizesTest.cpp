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

TEST_F(CaseOwner, TheTooltipOfACaseStaysOnTheScreen) {
  constexpr float caseY = 900, pointInTooltipY = caseY + 20;  // pixels
  for (const float x : {20.f, 540.f, 1060.f}) {               // pixels: at both edges and in the middle
    const auto tooltip = UI::CaseInfoTooltipManager::Show(
        *Data_Common::SlotCases().Rare(), {x, caseY, 0}, screens->Canvas()->object, UI::CaseInfoTooltip::Direction::Up);
    Play(1);
    const Box box = BoxOnScreen(tooltip->rect);
    EXPECT_GE(box.min.x, 0) << x;
    EXPECT_LE(box.max.x, 1080) << x;
    EXPECT_TRUE(box.Contains({std::clamp(x, box.min.x, box.max.x), pointInTooltipY})) << x;
    EXPECT_NEAR(tooltip->object->FindDescendant("PointerContainer")->Transform()->Position().x, x, 1);
    Tap({540, 300});  // anywhere
    Play(1);
    EXPECT_FALSE(tooltip->object->IsActive());
  }
}

TEST_F(CaseOwner, EachTapOnAPrizeShowsItsContents) {
  const auto challenge = MakeShared<ChallengeInfo>(Data_Gameplay::Challenges().Item(0));
  const auto popup = UI::Popups::CasePrizesPopup::ShowCasePrizesPopup(challenge);
  ASSERT_TRUE(popup);
  Play(1);
  for (auto& picture : popup->object->All<RawImage>(Scope::Descendants))
    EXPECT_TRUE(picture->GetTexture()) << picture->object->Path();
  const auto prizes = popup->object->All<UI::Popups::CaseInfoItem>(Scope::Descendants);
  ASSERT_GT(prizes.size(), 3u);
  const size_t first = 0, last = prizes.size() - 1;
  for (const size_t prize : {first, last, first}) {  // the first prize's tooltip can be opened again
    Tap(PointerDispatcher::CenterOf(*prizes[prize]->object));
    Play(.5);
    const auto tooltip = SceneObject::FindInScenes<UI::CaseInfoTooltip>();
    ASSERT_TRUE(tooltip) << prize;
    EXPECT_TRUE(tooltip->object->IsActive()) << prize;
    EXPECT_TRUE(prizes[prize]->object->Get<RawImage>(Scope::Descendants)->GetTexture());
  }
  popup->object->FindDescendant("CloseButton")->Get<KovraButton>()->Press();
  Play(1);
  EXPECT_FALSE(popup);
  EXPECT_FALSE(SceneObject::FindInScenes<UI::CaseInfoTooltip>()) << "the tooltip is still visible";
}

TEST_F(CaseOwner, WithoutAnEventThereAreNoPrizesToShow) {
  EXPECT_FALSE(UI::Popups::CasePrizesPopup::ShowCasePrizesPopup(/*event=*/nullptr));
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
}

TEST_F(CaseOwner, AnEventShowsTheRequirementForItsCase) {
  using UI::Popups::CaseInfoPopup;
  const Row<DGameMode> challenge = Data_Gameplay::Challenges().Item(0);
  const auto series = MakeShared<SpecialEventInfo>(Data_Series::Series().Item(0));
  const struct {
    Shared<EventInfo> event;
    std::string requirement;
    bool hasRanks;  // true: a case for each group of ranks; false: a single case, and a note whether the player has earned it
  } cases[] = {
      {MakeShared<ChallengeInfo>(challenge), UICopy::Popup_CaseInfo_Challenge_Leaderboard()->Vars(challenge->NameSplit()), true},
      {series, UICopy::Popup_CaseInfo_Race_Complete()->copy(), false},
  };
  for (auto& [event, requirement, hasRanks] : cases) {
    const auto popup = CaseInfoPopup::ShowCaseInfoPopup(event, {});
    ASSERT_TRUE(popup);
    Play(1);
    EXPECT_THAT(Texts(popup->object), testing::Contains(requirement));
    const bool showsIncomplete = std::ranges::count(Texts(popup->object), UICopy::General_Incomplete()->copy()) > 0;
    EXPECT_EQ(showsIncomplete, !hasRanks);
    EXPECT_EQ(!popup->object->All<UI::Popups::CaseInfoItem>(Scope::Descendants).empty(), hasRanks);
    popup->object->FindDescendant("CaseButton")->Get<KovraButton>()->Press();
    Play(.5);
    EXPECT_TRUE(SceneObject::FindInScenes<UI::CaseInfoTooltip>()->object->IsActive());
    popup->object->FindDescendant("CloseButton")->Get<KovraButton>()->Press();
    Play(1);
    EXPECT_FALSE(popup);
  }
}
