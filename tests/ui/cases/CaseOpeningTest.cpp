#include "game/data/sheets/common/SlotCases.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "tests/ui/cases/RewardModules.h"

using namespace engine;
using namespace world;

TEST_F(RewardModules, GiveCurrenciesFirstAndNewCarsLast) {
  const auto rewards = MakeShared<RewardData>();
  rewards->AddRewards(Card("mini"), 3);
  rewards->AddRewards(Cash(), 500);
  const Ref<CaseOpeningModule> module = OpenCase(rewards);
  module->OnButtonClick();  // has no effect, since the case is still closed
  Play(3);
  const Ref<UI::RewardCardView3D> card = screen->FindDescendant("RewardCard")->Get<UI::RewardCardView3D>();
  EXPECT_EQ(card->Data()->Amount, 500);
  EXPECT_EQ(card->State(), UI::RewardCardView3D::ViewState::Front);
  EXPECT_TRUE(Shows("CurrencyRewardInfo"));
  EXPECT_FALSE(Shows("CarRewardInfo"));
  EXPECT_FALSE(Shows("SummaryContainer"));
  EXPECT_TRUE(Await([] { return CarThumbs::LoadedCount() > 0; })) << "the car's picture isn't loaded before its card";
  module->OnButtonClick();
  Play(2);
  EXPECT_EQ(card->Data()->Amount, 3);
  EXPECT_TRUE(Shows("CarUnlockedMessage"));
  EXPECT_TRUE(Shows("CarRewardInfo"));
  EXPECT_FALSE(Shows("CurrencyRewardInfo"));
  module->OnButtonClick();
  Play(1);
  EXPECT_TRUE(Shows("SummaryContainer"));
  EXPECT_TRUE(Shows("SummaryNextButton"));
  EXPECT_FALSE(Shows("RewardCard"));
  EXPECT_EQ(screen->FindDescendant("SummaryContainer")->All<UI::RewardCardView2D>(Scope::Descendants).size(), 2u);
}

TEST_F(RewardModules, TheNextCaseShowsOnlyItsOwnCards) {
  const Ref<CaseOpeningModule> module = OpenCase(CashReward());
  Play(3);
  module->SetVisible(false, Transition::Instant);
  const auto rewards = MakeShared<RewardData>();
  rewards->AddRewards(Card("mini"), 3);
  OpenCase(rewards);
  Play(3);
  EXPECT_EQ(screen->FindDescendant("RewardCard")->Get<UI::RewardCardView3D>()->Data()->Amount, 3);
}

TEST_F(RewardModules, TheCardsOfTheSummaryAreAsLargeAsTheyFit) {
  const Ref<CaseOpeningModule> module = OpenCase(CashReward());
  Play(3);
  module->OnButtonClick();
  Play(1);
  ASSERT_TRUE(Shows("SummaryContainer"));
  const RectTransform& container = RectOf(*screen->FindDescendant("SummaryContainer"));
  const RectTransform& cards = RectOf(*screen->FindDescendant("SummaryCardRows"));
  constexpr float largestScale = 1.2f;  // as in CaseOpeningSummary.cpp
  for (const bool isPortrait : {true, false, true}) {
    SetPortrait(isPortrait);
    Play(.5);
    const Vector2 fittingScale = container.Size() / cards.Size();
    EXPECT_NEAR(cards.LocalScale().x, std::min({fittingScale.x, fittingScale.y, largestScale}), .01f) << "portrait: " << isPortrait;
  }
}

TEST_F(RewardModules, ACaseLooksLikeItsKind) {
  for (const Row<DCase> openedCase : {Data_Common::SlotCases().Rare(), Data_Common::SlotCases().Legendary()}) {
    PendingRewards::Current.openedCase = openedCase;
    const Ref<CaseOpeningModule> module = OpenCase(CashReward());
    for (auto& part : caseStage->CaseTransform()->object->All<MeshRenderer>(Scope::Descendants)) {
      const std::string& name = part->object->name;  // as in the case's model
      const Ref<Material> material = part->SharedMaterial();
      if (name == "Shell") {
        EXPECT_EQ(material, openedCase->GetMaterial(CasePart::Body));
      }
      if (name == "Logo") {
        EXPECT_EQ(material, openedCase->GetLogoMaterial());
      }
      if (name.starts_with("Light")) {
        EXPECT_EQ(material, openedCase->GetMaterial(CasePart::Lights)) << name;
      }
    }
    for (auto& clip : caseStage->CaseTransform()->object->Child("Clips")->Children())
      EXPECT_EQ(clip->IsActive(), clip->name == openedCase->GetClipsName() + "_lower") << clip->name;
    module->SetVisible(false, Transition::Instant);
  }
}

TEST_F(RewardModules, ACaseCanBeShownInAnyPicture) {
  const Ref<RawImage> picture = screen->Get<RawImage>(Scope::Descendants, Inactive::Include);  // any picture
  picture->SetTexture(nullptr);
  caseStage->ShowIn(picture);
  EXPECT_TRUE(picture->GetTexture());
}

TEST_F(RewardModules, ACaseFliesToTheGivenPositionAndWidth) {
  caseStage->ShowImmediately();
  bool hasArrived = false;
  const Vector2 target(.7f, .3f);
  constexpr float width = .1f;
  caseStage->FlyTo(target, width, To(caseStage.Get(), [&] { hasArrived = true; }));
  Play(1);
  EXPECT_TRUE(hasArrived);
  constexpr float halfCaseWidth = 1.05f;  // m, as in CaseAnimation.cpp
  const Ref<Camera> camera = caseStage->object->Get<Camera>(Scope::Descendants);
  const auto toPicture = [&](float x) {
    return Vector2(camera->WorldToViewport(caseStage->CaseTransform()->TransformPoint({x, .5f, 0})));
  };
  EXPECT_LT(Distance(toPicture(0), target), .02f);
  EXPECT_NEAR(toPicture(halfCaseWidth).x - toPicture(-halfCaseWidth).x, width, .01f);
}

TEST_F(RewardModules, ACardWhoseAnimationFailsDoesNotBlockThePlayer) {
  const Ref<CaseOpeningModule> module = OpenCase(CashReward());
  caseStage->OnSpitCard = {};  // without this callback, no card appears
  Play(3);
  ASSERT_TRUE(Shows("TapHint"));
  module->OnButtonClick();
  Play(1);
  EXPECT_TRUE(Shows("SummaryNextButton"));
}

TEST_F(RewardModules, CardsKeepTheirPlaceHoweverFastThePlayerTaps) {
  const Ref<CaseOpeningModule> module = OpenCase(ManyCards());
  const auto positions = [&] {
    return std::pair(RectOf(*screen->FindDescendant("RewardCard")).AnchoredPosition(),
        RectOf(*screen->FindDescendant("InfoPanelContainer")).AnchoredPosition());
  };
  Play(4);
  const auto positionsAtRest = positions();
  for (int tap = 0; tap < 8; ++tap) {
    module->OnButtonClick();
    Frames(5);
  }
  Play(3);
  ASSERT_FALSE(Shows("SummaryContainer"));
  EXPECT_EQ(positions(), positionsAtRest);
}

TEST_F(RewardModules, TheCardsOfTheSummaryDoNotOverlap) {
  const auto rewards = ManyCards();
  const Ref<CaseOpeningModule> module = OpenCase(rewards);
  TapToTheSummary(module);
  for (const Vector2& device : {Vector2(1080, 1920), Vector2(1920, 1080)}) {
    Screen::SetDeviceSize(int(device.x), int(device.y));
    Play(2);
    std::vector<Box> previousCards;
    for (auto& card : screen->FindDescendant("SummaryContainer")->All<UI::RewardCardView2D>(Scope::Descendants)) {
      const RectTransform& rect = RectOf(*card->object);
      constexpr Vector2 margin(4);  // width in units of the edge of each card that others may cover
      const Box box{rect.ToScreen()(rect.Rect().min + margin), rect.ToScreen()(rect.Rect().max - margin)};
      EXPECT_GT(box.min.x, 0);
      EXPECT_GT(box.min.y, 0);
      EXPECT_LT(box.max.x, device.x);
      EXPECT_LT(box.max.y, device.y);
      for (const Box& other : previousCards) {
        const Vector2 overlap = box.Intersection(other).Size();
        EXPECT_LE(std::min(overlap.x, overlap.y), 0) << "card " << previousCards.size();
      }
      previousCards.push_back(box);
    }
    EXPECT_EQ(previousCards.size(), rewards->AllRewards().size());
  }
}
