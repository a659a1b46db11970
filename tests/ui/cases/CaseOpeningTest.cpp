/*
 * Plays the opening of a case on a test screen and checks what is visible at chosen moments: the
 * cards, the summary after them, and the model of the case. Most tests hand rewards to OpenCase,
 * let time pass with Play and tap through OnButtonClick, so the result of a check depends on the
 * time played before it. CaseWithNewCar opens a case with fixed rewards in its constructor; the
 * tests on RewardModules set up their own.
 */
#include "content/stages/CaseModel.h"
#include "game/data/sheets/common/SlotCases.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "tests/VisibleGraphics.h"
#include "tests/ui/cases/RewardModules.h"

using namespace engine;
using namespace world;

namespace {

constexpr double openingTime = 3;  // s until the case has opened, and its first card lies face up
constexpr double cardTime = 2;     // s for each further card

// ---- cards

// A case with cash, and with the first cards for a car.
struct CaseWithNewCar : RewardModules {
  // The two amounts differ, so a test can tell from the amount alone which card is showing: 500
  // means the cash, 3 the car.
  static constexpr int cash = 500;
  static constexpr int carCards = 3;
  Ref<CaseOpeningModule> module;
  // Found before the constructor's body opens the case. The same view shows one reward after the
  // other, so tests read its data again after a tap.
  const Ref<UI::RewardCardView3D> card = screen->FindDescendant("RewardCard")->Get<UI::RewardCardView3D>();

  CaseWithNewCar() {
    const auto rewards = MakeShared<RewardData>();
    // The car is added before the cash, but the tests expect the cash first. They fail if the
    // opening just keeps the order in which rewards were added.
    rewards->AddRewards(Card("mini"), carCards);
    rewards->AddRewards(Cash(), cash);
    module = OpenCase(rewards);
  }
};

TEST_F(CaseWithNewCar, GivesTheCashFirst) {
  Play(openingTime);
  EXPECT_EQ(card->State(), UI::RewardCardView3D::ViewState::Front);
  EXPECT_EQ(card->Data()->Amount, cash);
  EXPECT_TRUE(Shows("CurrencyRewardInfo"));
  EXPECT_FALSE(Shows("CarRewardInfo"));
}

TEST_F(CaseWithNewCar, GivesTheCarLast) {
  Play(openingTime);
  // The cash card is face up by now, so this tap asks for the second and last card.
  module->OnButtonClick();
  Play(cardTime);
  EXPECT_EQ(card->Data()->Amount, carCards);
  EXPECT_TRUE(Shows("CarUnlockedMessage"));
  EXPECT_TRUE(Shows("CarRewardInfo"));
  EXPECT_FALSE(Shows("CurrencyRewardInfo"));
}

// Nothing taps here, so the cash card is still the current one while the test waits for a
// thumbnail to load.
TEST_F(CaseWithNewCar, LoadsTheCarsPictureBeforeItsCard) {
  Play(openingTime);
  EXPECT_TRUE(Await([] { return CarThumbs::LoadedCount() > 0; }));
}

TEST_F(CaseWithNewCar, IgnoresTapsWhileItIsClosed) {
  // The case has had no time to open. If this tap counted, the amount after the opening would be 3
  // instead of 500.
  module->OnButtonClick();
  Play(openingTime);
  EXPECT_EQ(card->Data()->Amount, cash) << "the tap has skipped the first card";
}

TEST_F(RewardModules, TheNextCaseShowsOnlyItsOwnCards) {
  const Ref<CaseOpeningModule> module = OpenCase(CashReward());
  Play(openingTime);
  // Closes the first opening without a transition, so the second one starts on the same screen and
  // with the same card view.
  module->SetVisible(false, Transition::Instant);

  const auto nextRewards = MakeShared<RewardData>();
  constexpr int nextAmount = 3;
  nextRewards->AddRewards(Card("mini"), nextAmount);
  OpenCase(nextRewards);
  Play(openingTime);
  EXPECT_EQ(screen->FindDescendant("RewardCard")->Get<UI::RewardCardView3D>()->Data()->Amount, nextAmount);
}

TEST_F(RewardModules, ACardWhoseAnimationFailsDoesNotBlockThePlayer) {
  const Ref<CaseOpeningModule> module = OpenCase(CashReward());
  caseStage->OnSpitCard = {};  // without this callback, no card appears
  Play(openingTime);
  // The hint has to come even though no card did. The test stops here without it, because the tap
  // below stands for a player who follows the hint.
  ASSERT_TRUE(Shows("TapHint"));
  module->OnButtonClick();
  Play(1);
  EXPECT_TRUE(Shows("SummaryNextButton"));
}

TEST_F(RewardModules, CardsKeepTheirPlaceHoweverFastThePlayerTaps) {
  const Ref<CaseOpeningModule> module = OpenCase(ManyCards());
  // Reads both places anew at each call, so the same function serves before and after the taps.
  const auto positions = [&] {
    return std::pair(RectOf(*screen->FindDescendant("RewardCard")).AnchoredPosition(),
        RectOf(*screen->FindDescendant("InfoPanelContainer")).AnchoredPosition());
  };
  Play(openingTime + 1);  // until the panel has stopped, too
  const auto positionsAtRest = positions();
  // The taps are only five frames apart, so they fall into movements that are still running. A
  // movement that started from the current place instead of the place at rest would add up to a
  // shift.
  for (int tap = 0; tap < 8; ++tap) {
    module->OnButtonClick();
    Frames(5);
  }
  // Lets the last movements end, since only places at rest can be compared.
  Play(3);
  // ManyCards has to hold more cards than the taps use up. Once the summary is open, the places of
  // the card and its panel no longer tell anything.
  ASSERT_FALSE(Shows("SummaryContainer"));
  EXPECT_EQ(positions(), positionsAtRest);
}

// ---- the summary

TEST_F(CaseWithNewCar, EndsWithASummaryOfAllCards) {
  TapToTheSummary(module);
  Play(1);
  // One card for each kind of reward, whatever its amount: the three car cards share one, and the
  // cash has the other.
  EXPECT_EQ(screen->FindDescendant("SummaryContainer")->All<UI::RewardCardView2D>(Scope::Descendants).size(), 2u);
  EXPECT_TRUE(Shows("SummaryNextButton"));
  EXPECT_FALSE(Shows("RewardCard"));
}

TEST_F(RewardModules, TheCardsOfTheSummaryAreAsLargeAsTheyFit) {
  TapToTheSummary(OpenCase(CashReward()));
  const RectTransform& container = RectOf(*screen->FindDescendant("SummaryContainer"));
  const RectTransform& cards = RectOf(*screen->FindDescendant("SummaryCardRows"));
  // Portrait comes twice, so the scale must also find its way back after a change to landscape.
  for (const bool isPortrait : {true, false, true}) {
    SetPortrait(isPortrait);
    Play(.5);
    const Vector2 fittingScale = container.Size() / cards.Size();
    // The tighter direction decides, up to the maximum. For example, a container of 800 x 400
    // around cards of 400 x 400 gives 2 and 1, so the scale is 1 unless the maximum is smaller.
    const float expectedScale = std::min({fittingScale.x, fittingScale.y, CaseOpeningModule::maxSummaryScale});
    EXPECT_NEAR(cards.LocalScale().x, expectedScale, .01f) << "portrait: " << isPortrait;
  }
}

TEST_F(RewardModules, TheCardsOfTheSummaryDoNotOverlap) {
  const auto rewards = ManyCards();
  TapToTheSummary(OpenCase(rewards));
  for (const Vector2& screenSize : {portraitScreen, landscapeScreen}) {
    ResizeScreen(screenSize);
    Play(2);
    const Box screenBox{{0, 0}, screenSize};
    // Starts empty for each screen size. Each card is compared with those before it, which covers
    // each pair once, and the size of the list serves as the card's number in messages.
    std::vector<Box> previousCards;
    for (auto& card : screen->FindDescendant("SummaryContainer")->All<UI::RewardCardView2D>(Scope::Descendants)) {
      const Box box = BoxOnScreen(RectOf(*card->object));
      EXPECT_TRUE(screenBox.Contains(box.min) && screenBox.Contains(box.max)) << "card " << previousCards.size();
      for (const Box& other : previousCards) {
        const Vector2 overlap = box.Intersection(other).Size();
        // Boxes overlap only if their intersection has both a width and a height. Neighbours at x
        // 0 to 100 and 100 to 200 share a width of 0 and pass; if the second began at 90, the
        // width would be 10 and the test would fail.
        EXPECT_LE(std::min(overlap.x, overlap.y), 0) << "card " << previousCards.size();
      }
      previousCards.push_back(box);
    }
    // Without this count, a summary with missing cards, or with none, would pass the checks above.
    EXPECT_EQ(previousCards.size(), rewards->AllRewards().size());
  }
}

// ---- the case

TEST_F(RewardModules, ACaseLooksLikeItsKind) {
  for (const Row<DCase> openedCase : {Data_Common::SlotCases().Rare(), Data_Common::SlotCases().Legendary()}) {
    // Has to be set before OpenCase, which receives only the rewards and not the kind of case.
    PendingRewards::Current.openedCase = openedCase;
    const Ref<CaseOpeningModule> module = OpenCase(CashReward());
    const Ref<SceneObject> model = caseStage->CaseTransform()->object;
    const std::pair<const char*, Ref<Material>> parts[] = {
        {"Shell", openedCase->GetMaterial(CasePart::Body)},
        {"Lid/Shell", openedCase->GetMaterial(CasePart::Body)},
        {"Lid/Logo", openedCase->GetLogoMaterial()},
        {"Light1", openedCase->GetMaterial(CasePart::Lights)},
    };
    for (auto& [part, material] : parts)
      EXPECT_EQ(model->Child(part)->Get<MeshRenderer>()->SharedMaterial(), material) << openedCase->id << ": " << part;

    // The model has clips for all kinds of cases, and shows only the clips of this kind.
    for (auto& clip : model->Child("Clips")->Children())
      EXPECT_EQ(clip->IsActive(), clip->name == openedCase->GetClipsName() + "_lower") << openedCase->id << ": " << clip->name;
    // Makes way for the next kind. The second pass also shows that nothing of the first kind's
    // look remains.
    module->SetVisible(false, Transition::Instant);
  }
}

TEST_F(RewardModules, ACaseCanBeShownInAnyPicture) {
  const Ref<RawImage> picture = screen->Get<RawImage>(Scope::Descendants, Inactive::Include);
  // Removes any earlier texture, so the one found below must come from ShowIn.
  picture->SetTexture(nullptr);
  caseStage->ShowIn(picture);
  EXPECT_TRUE(picture->GetTexture());
}

TEST_F(RewardModules, ACaseFliesToTheGivenPositionAndWidth) {
  // Shares of the picture
  const Vector2 target(.7f, .3f);
  constexpr float width = .1f;

  caseStage->ShowImmediately();
  bool hasArrived = false;
  caseStage->FlyTo(target, width, To(caseStage.Get(), [&] { hasArrived = true; }));
  Play(1);
  EXPECT_TRUE(hasArrived);

  const Ref<Camera> camera = caseStage->object->Get<Camera>(Scope::Descendants);
  const auto positionInPicture = [&](float x) {  // of a point at half of the case's height; x: m from its middle
    return Vector2(camera->WorldToViewport(caseStage->CaseTransform()->TransformPoint({x, .5f, 0})));
  };
  constexpr float halfCaseWidth = content::caseWidth / 2;
  EXPECT_LT(Distance(positionInPicture(0), target), .02f);
  // Measures the width between the two sides of the case. Around a middle at .7, they should
  // appear at about .65 and .75, which makes .1 of the picture.
  EXPECT_NEAR(positionInPicture(halfCaseWidth).x - positionInPicture(-halfCaseWidth).x, width, .01f);
}

}  // namespace
