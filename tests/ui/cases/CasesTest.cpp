#include "engine/core/Assets.h"
#include "engine/storage/Resources.h"
#include "game/data/cars/DCustomiseUnlock.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/SlotCases.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/Rewards.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/services/AdsManager.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "tests/HttpServer.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/cases/CaseOpeningModule.h"
#include "ui/cases/RewardInfoPanels.h"
#include "ui/results/LevelUpModule.h"
#include "ui/results/RewardCardTextures.h"
#include "ui/results/RewardableItem.h"
#include "ui/results/RewardsScreen.h"

using namespace engine;

namespace {

// The modules of the rewards screen, each by itself.
struct Cases : Interface {
  Ref<SceneObject> screen;
  Ref<CaseAnimation> hall = Resources::Load<CaseAnimation>("CaseAnimation/CaseAnimation")->object->Copy()->Get<CaseAnimation>();

  Cases() {
    Templates::SetText("screens/RewardsScreen", ReadAsset("templates/screens/RewardsScreen.json"));
    screen = Templates::Make("screens/RewardsScreen", root->Child("Canvas"));
    hall->Reset();
  }
  template <class T> Ref<T> Open(const char* name) {
    const Ref<T> module = screen->Child(name)->Get<T>();
    module->SetCaseAnimation(hall);
    return module;
  }
  bool Sees(const char* name) const { return screen->FindDescendant(name)->IsActive(); }
};

TEST_F(Cases, GiveCurrenciesFirstAndNewCarsLast) {
  const Ref<CaseOpeningModule> module = Open<CaseOpeningModule>("CaseOpeningModule");
  const auto rewards = MakeShared<RewardData>();
  rewards->AddRewards(Row<DRewardable>(Data_Cars::car().Item("mini").Get()), 3);
  rewards->AddRewards(Row<DRewardable>(Data_Common::CurrencyRewards().Cash().Get()), 500);
  module->SetData(rewards, nullptr);
  module->SetVisible(true, Transition::Instant);
  module->OnButtonClick();  // too early
  world::Play(3);
  const Ref<UI::RewardCardView3D> card = screen->FindDescendant("RewardCard")->Get<UI::RewardCardView3D>();
  EXPECT_EQ(card->Data()->Amount, 500);
  EXPECT_EQ(card->State(), UI::RewardCardView3D::ViewState::Front);
  EXPECT_TRUE(Sees("CurrencyRewardInfo"));
  EXPECT_FALSE(Sees("CarRewardInfo"));
  EXPECT_FALSE(Sees("SummaryContainer"));
  EXPECT_TRUE(world::Await([] { return CarThumbs::LoadedCount() > 0; })) << "the car's picture comes before its card";
  module->OnButtonClick();
  world::Play(2);
  EXPECT_EQ(card->Data()->Amount, 3);
  EXPECT_TRUE(Sees("CarUnlockedMessage"));
  EXPECT_TRUE(Sees("CarRewardInfo"));
  EXPECT_FALSE(Sees("CurrencyRewardInfo"));
  module->OnButtonClick();
  world::Play(1);
  EXPECT_TRUE(Sees("SummaryContainer"));
  EXPECT_TRUE(Sees("SummaryNextButton"));
  EXPECT_FALSE(Sees("RewardCard"));
  EXPECT_EQ(screen->FindDescendant("SummaryContainer")->All<UI::RewardCardView2D>(Scope::Descendants).size(), 2u);
  const RectTransform &all = RectOf(*screen->FindDescendant("SummaryContainer")),
                      &cards = RectOf(*screen->FindDescendant("SummaryCardRows"));
  for (const Vector2& device : {Vector2(1080, 1920), Vector2(1920, 1080), Vector2(1080, 1920)}) {  // as large as they fit
    Screen::SetDeviceSize(int(device.x), int(device.y));
    world::Play(.5);
    const Vector2 room = all.Size() / cards.Size();
    EXPECT_NEAR(cards.LocalScale().x, std::min({room.x, room.y, 1.2f}), .01f) << device.x;
  }
  module->SetVisible(false, Transition::Instant);
  rewards->RemoveReward(Data_Common::CurrencyRewards().Cash(), true);
  module->SetData(rewards, nullptr);  // the next case
  module->SetVisible(true, Transition::Instant);
  world::Play(3);
  EXPECT_EQ(card->Data()->Amount, 3) << "what was in the first one is gone";
}

TEST_F(Cases, ACaseLooksLikeItsKind) {
  const Ref<CaseOpeningModule> module = Open<CaseOpeningModule>("CaseOpeningModule");
  const auto rewards = MakeShared<RewardData>();
  rewards->AddRewards(Row<DRewardable>(Data_Common::CurrencyRewards().Cash().Get()), 500);
  for (const Row<DCase> of : {Data_Common::SlotCases().Rare(), Data_Common::SlotCases().Legendary()}) {
    PendingRewards::Current.openedCase = of;
    module->SetData(rewards, nullptr);
    module->SetVisible(true, Transition::Instant);
    for (auto& part : hall->CaseTransform()->object->All<MeshRenderer>(Scope::Descendants)) {
      const std::string& name = part->object->name;
      const Ref<Material> look = part->SharedMaterial();
      Ref<Material> own = look;
      if (name == "Shell") own = of->GetMaterial(CasePart::Body);
      else if (name == "Logo") own = of->GetLogoMaterial();
      else if (name.starts_with("Light")) own = of->GetMaterial(CasePart::Lights);
      EXPECT_EQ(look, own) << name;
    }
    for (auto& clip : hall->CaseTransform()->object->Child("Clips")->Children())
      EXPECT_EQ(clip->IsActive(), clip->name == of->GetClipsName() + "_lower") << clip->name;
    module->SetVisible(false, Transition::Instant);
  }
  const Ref<RawImage> picture = screen->Get<RawImage>(Scope::Descendants, Inactive::Include);
  picture->SetTexture(nullptr);
  hall->ShowIn(picture);
  EXPECT_TRUE(picture->GetTexture());
}

TEST_F(Cases, ACaseFliesToTheGivenPositionAndWidth) {
  hall->ShowImmediately();
  bool isThere = false;
  const Vector2 place(.7f, .3f);
  hall->FlyTo(place, .1f, To(hall.Get(), [&] { isThere = true; }));
  world::Play(1);
  EXPECT_TRUE(isThere);
  const Ref<Camera> eye = hall->object->Get<Camera>(Scope::Descendants);
  const auto seen = [&](float x) { return Vector2(eye->WorldToViewport(hall->CaseTransform()->TransformPoint({x, .5f, 0}))); };
  EXPECT_LT(Distance(seen(0), place), .02f) << seen(0).x << ", " << seen(0).y;
  EXPECT_NEAR(seen(1.05f).x - seen(-1.05f).x, .1f, .01f);
}

TEST_F(Cases, AnAdvertBringsOneMoreCard) {
  SignIn();
  UserData& user = Storage::User();
  user.TutorialData().ForceSetAllTutorialProgressComplete();
  AwaitAnswer([&](auto answer) {
    user.SettingsData().SetGDPRConsent({.hasConsentedTerms = true, .hasSeenUnderageShopMessage = true}, answer);
  });
  AwaitAnswer([&](auto answer) { user.GarageData().AddCar(Data_Cars::car().civic(), answer); });
  AdsManager::Init();
  const Row<DCase> opened = Data_Common::SlotCases().Rare();
  PendingRewards::Current.openedCase = opened;
  opened->hasBonusCard = true;
  const Ref<CaseOpeningModule> module = Open<CaseOpeningModule>("CaseOpeningModule");
  const auto rewards = MakeShared<RewardData>();
  rewards->AddRewards(Row<DRewardable>(Data_Common::CurrencyRewards().Cash().Get()), 500);
  module->SetData(rewards, nullptr);
  module->SetVisible(true, Transition::Instant);
  ASSERT_TRUE(world::Await([&] {
    module->OnButtonClick();
    return Sees("SummaryWatchAdButton");
  }));
  EXPECT_TRUE(Sees("SummarySkipButton"));
  EXPECT_FALSE(Sees("SummaryNextButton"));
  std::set<std::string> promised;
  for (int i = 0; i < 20; ++i) {
    promised.insert(screen->FindDescendant("SummaryWatchAdCard")->Get<Image>()->Sprite());
    world::Play(.1);
  }
  EXPECT_GT(promised.size(), 1u) << "it may be any";
  const auto cards = [] {
    return Storage::User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().civic(), LoanedCars::Include)->GetNumberOfCards();
  };
  const int before = cards();
  module->OnSummaryWatchAdClick();
  world::Play(7);
  EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::RewardBonusCard); }));
  EXPECT_EQ(cards(), before + 1);
  EXPECT_FALSE(Sees("SummaryNextButton") || Sees("SummaryWatchAdButton"));
  world::Play(1);
  EXPECT_THAT(Texts(popups->CurrentPopup()->object), testing::IsSupersetOf({"CIVIC EJ1", "x1"}));
  PendingRewards::Current.rewards = rewards;
  popups->CurrentPopup()->object->FindDescendant("NextButton")->Get<KovraButton>()->Press();
  world::Play(1);
  EXPECT_FALSE(PendingRewards::Current.rewards) << "and the player gets on";

  HttpServer refusing;
  refusing.Put(
      "/.*", [](const httplib::Request&, httplib::Response& reply) { reply.set_content(R"({"error": 700})", "text/plain"); });
  refusing.Start();
  Storage::ServerSettings().SetServerURL(refusing.Address() + "/");
  module->OnSummaryWatchAdClick();
  world::Play(7);
  EXPECT_TRUE(world::Await([&] { return Sees("SummaryNextButton"); })) << "whatever fails, one gets on";
}

TEST_F(Cases, ACardWhoseAnimationFailsDoesNotBlockThePlayer) {
  const Ref<CaseOpeningModule> module = Open<CaseOpeningModule>("CaseOpeningModule");
  const auto rewards = MakeShared<RewardData>();
  rewards->AddRewards(Row<DRewardable>(Data_Common::CurrencyRewards().Cash().Get()), 500);
  module->SetData(rewards, nullptr);
  module->SetVisible(true, Transition::Instant);
  hall->OnSpitCard = {};
  world::Play(3);
  ASSERT_TRUE(Sees("TapHint"));
  module->OnButtonClick();
  world::Play(1);
  EXPECT_TRUE(Sees("SummaryNextButton"));
}

TEST_F(Cases, CurrencyPanelsCountUpToTheNewBalance) {
  const auto panel = Templates::Make("widgets/currency-reward-info", screen)->Get<UI::CurrencyRewardInfoPanel>();
  const auto shown = [&] { return panel->object->FindDescendant("YourCurrencyAmount")->Get<TextLabel>()->Text(); };
  auto& money = Data_Common::CurrencyRewards();
  const std::tuple<Row<DRewardable>, Row<DCopy>, Row<DCopy>> kinds[] = {
      {money.Cash().Get(), UICopy::General_Cash(), UICopy::Rewards_Your_Cash()},
      {money.Gold().Get(), UICopy::General_Gold(), UICopy::Rewards_Your_Gold()}};
  for (auto& [kind, name, yours] : kinds) {
    Storage::User().InventoryData().ParseItem(kind, 2000);  // with the reward
    panel->Bind(MakeShared<UI::RewardItemData>(UI::RewardItemData{kind, 900}));
    EXPECT_THAT(Texts(panel->object), testing::IsSupersetOf({name->copy(), yours->copy(), std::string("1,100")}));
    panel->Animate();
    world::Play(.3);
    EXPECT_THAT(shown(), testing::AllOf(testing::Ne("1,100"), testing::Ne("2,000")));
    world::Play(.5);
    EXPECT_EQ(shown(), "2,000");
    Storage::User().InventoryData().ParseItem(kind, 0);
  }
}

TEST_F(Cases, ACarPanelShowsThePowerOfThePlayersOwnCar) {
  const auto strength = [&] {
    const auto panel = Templates::Make("widgets/car-reward-info", screen)->Get<UI::CarRewardInfoPanel>();
    panel->Bind(MakeShared<UI::RewardItemData>(UI::RewardItemData{Data_Cars::car().civic().Get(), 3}));
    panel->Animate();
    EXPECT_THAT(Texts(panel->object), testing::IsSupersetOf({"x3", "Honda"}));
    return std::atoi(panel->object->FindDescendant("PIBar/Value")->Get<TextLabel>()->Text().c_str());
  };
  const int asNew = strength();
  EXPECT_GT(asNew, 0);
  bool isNew = false;
  Storage::User().GarageData().ParseCar(
      "own civic", ReadJson(R"({"name": "civic", "display": "Car=civic", "upgrade": 10000})"), isNew);
  EXPECT_GT(strength(), asNew);
}

TEST_F(Cases, ANewLevelCanBeCollectedAfterItsAnimation) {
  const Ref<UI::LevelUpModule> module = Open<UI::LevelUpModule>("LevelUpModule");
  module->SetVisible(true, Transition::Instant);
  world::Play(2);
  EXPECT_TRUE(Sees("Badge"));
  EXPECT_FALSE(Sees("ButtonCollect"));
  EXPECT_TRUE(screens->IsInputLocked());
  const auto opened = [&] { return module->object->All<UI::LevelUpNewCar>(Scope::Descendants); };
  const auto place = [&] { return opened()[0]->object->Transform()->Position().x; };
  ASSERT_TRUE(world::Await([&] { return !opened().empty(); }));
  world::Frames();
  const float came = place();
  world::Play(8);
  EXPECT_TRUE(Sees("ButtonCollect"));
  EXPECT_FALSE(screens->IsInputLocked());
  EXPECT_GT(opened().size(), 1u);
  EXPECT_EQ(place(), came) << "it makes no room for the next ones";
  for (auto& car : opened()) EXPECT_EQ(car->Data()->userUnlockLevel, Storage::User().UserLevel() + 1);

  module->SetVisible(false, Transition::Instant);
  module->SetVisible(true, Transition::Instant);
  world::Play(1);
  module->SetVisible(false, Transition::Instant);  // closed during the animation
  world::Play(.1);
  EXPECT_FALSE(screens->IsInputLocked());
}

TEST_F(Cases, CollectingANewLevelLeadsToTheNextScreen) {
  const auto count = [](int points) {
    Storage::User().SetBonusUpgradePoints(points);
    Storage::User().CalculateUserLevel();
  };
  // not the first level, which is explained
  Storage::User().InventoryData().ParseItem(Data_Common::CurrencyRewards().Level().Get(), 2);
  count(5000);
  Go(UIScreenType::Home);
  Go(UIScreenType::Rewards);
  const Ref<SceneObject> collect = UIScreenManager::GetCurrentScreenInstance()->object->FindDescendant("ButtonCollect");
  ASSERT_TRUE(world::Await([&] { return collect->IsActive() && !screens->IsInputLocked(); }));
  count(0);  // the player has collected it on another device: the server isn't asked
  collect->Get<KovraButton>()->onClick();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Home; }));
}

TEST_F(Cases, SkippingTheLevelAnimationEndsAtTheRightPlace) {
  const Ref<UI::LevelUpModule> module = Open<UI::LevelUpModule>("LevelUpModule");
  module->SetVisible(true, Transition::Instant);
  ASSERT_TRUE(Await([&] { return Sees("Badge"); }));
  for (int i = 0; i < 6; ++i) {
    Tap({100, 100});
    world::Play(.1);
  }
  world::Play(2);
  const Vector3 place = module->object->Transform()->LocalPosition();
  EXPECT_TRUE(Sees("ButtonCollect")) << place.x << ", " << place.y;
  EXPECT_EQ(place, Vector3(0)) << place.x << ", " << place.y;
}

TEST_F(Cases, LongCarNamesAreReadableOnLevelCards) {
  constexpr float readable = 26;
  const Ref<UI::LevelUpNewCar> card = screen->FindDescendant("CarToClone")->Get<UI::LevelUpNewCar>();
  card->Bind(Data_Cars::car().brzsti());
  card->PlayReveal();
  world::Play(1);
  EXPECT_GE(card->object->FindDescendant("CarNameText")->Get<TextLabel>()->Layout().fontSize, readable);
}

TEST_F(Cases, ACardFlipsOnceAndOnlyWithAReward) {
  const Ref<UI::RewardCardView3D> card = screen->FindDescendant("RewardCard")->Get<UI::RewardCardView3D>();
  card->object->SetActive(true);
  card->FlipToFront();  // without a reward
  EXPECT_EQ(card->State(), UI::RewardCardView3D::ViewState::Back);
  int turned = 0;
  const Subscription heard = card->FlippedToFrontComplete.Add([&] { ++turned; });
  card->UI::RewardCardView2D::Bind(Row<DRewardable>(Data_Cars::car().Item("mini").Get()));
  card->FlipToFront();
  card->FlipToFront();
  world::Play(1);
  EXPECT_EQ(turned, 1);
}

TEST_F(Cases, CardTexturesAreSharedAndReferenceCounted) {
  using Pictures = UI::RewardCardTextures;
  const Row<DRewardable> cash = Data_Common::CurrencyRewards().Cash().Get();
  EXPECT_FALSE(Pictures::Unload(cash));
  const Ref<Texture> picture = Pictures::Load(cash);
  EXPECT_TRUE(picture);
  EXPECT_EQ(picture, Pictures::Load(cash));
  Pictures::Unload(cash);
  Pictures::UnloadUnused();
  EXPECT_TRUE(picture);  // one reference is left
  Pictures::Unload(cash);
  Pictures::UnloadUnused();
  EXPECT_FALSE(picture);
}

TEST_F(Cases, ATileShowsOneRewardAfterAnother) {
  const Ref<SceneObject> tile = Templates::Make("widgets/reward-tile", screen);
  const Ref<UI::RewardableItem> item = tile->Get<UI::RewardableItem>();
  const auto amount = [&] { return tile->Child("AmountText")->Get<TextLabel>()->Text(); };
  const Row<DCar> car = Data_Cars::car().Item("mini").Get();
  DCustomiseUnlock paint(car, DPart::GetPart(DPart::ePartType::Paint, "paint_gloss_blackdeep"));
  item->SetupReward(&paint, 1, false);
  EXPECT_TRUE(tile->Child("PaintPanel")->IsActive());
  item->SetupReward(car, 3, true);
  EXPECT_FALSE(tile->Child("PaintPanel")->IsActive());
  EXPECT_TRUE(tile->Child("CarThumbnail")->IsActive());
  EXPECT_EQ(amount(), "<size=75%>x</size>3");
  EXPECT_EQ(tile->Child("ManufacturerLogo")->Get<Image>()->Sprite(), car->GetManufacturerIcon());
  item->SetupReward(Data_Common::CurrencyRewards().Cash().Get(), 12500, false);
  EXPECT_EQ(amount(), "12,500");
}

// However fast the player taps, cards and info panels end at the same position.
TEST_F(Cases, CardsKeepTheirPlaceHoweverFastThePlayerTaps) {
  const Ref<CaseOpeningModule> module = Open<CaseOpeningModule>("CaseOpeningModule");
  const auto rewards = MakeShared<RewardData>();
  for (const char* car : {"mini", "civic", "escort", "fordGT", "challengersrt", "daytona2017"})
    if (const auto row = Data_Cars::car().Item(car)) rewards->AddRewards(Row<DRewardable>(row.Get()), 3);
  module->SetData(rewards, nullptr);
  module->SetVisible(true, Transition::Instant);
  const auto places = [&] {
    return std::pair(RectOf(*screen->FindDescendant("RewardCard")).AnchoredPosition(),
        RectOf(*screen->FindDescendant("InfoPanelContainer")).AnchoredPosition());
  };
  world::Play(4);
  const auto atRest = places();
  for (int tap = 0; tap < 8; ++tap) {
    module->OnButtonClick();
    world::Frames(5);
  }
  world::Play(3);
  ASSERT_FALSE(Sees("SummaryContainer"));
  EXPECT_EQ(places(), atRest);

  while (!Sees("SummaryContainer")) {
    module->OnButtonClick();
    world::Frames(5);
  }
  for (const Vector2& device : {Vector2(1080, 1920), Vector2(1920, 1080)}) {  // side by side
    Screen::SetDeviceSize(int(device.x), int(device.y));
    world::Play(2);
    std::vector<Box> seen;
    for (auto& won : screen->FindDescendant("SummaryContainer")->All<UI::RewardCardView2D>(Scope::Descendants)) {
      const RectTransform& rect = RectOf(*won->object);
      const Box box{rect.ToScreen()(rect.Rect().min + Vector2(4)), rect.ToScreen()(rect.Rect().max - Vector2(4))};
      EXPECT_GT(box.min.x, 0);
      EXPECT_GT(box.min.y, 0);
      EXPECT_LT(box.max.x, device.x);
      EXPECT_LT(box.max.y, device.y);
      for (const Box& other : seen) {
        const Vector2 common = box.Intersection(other).Size();
        EXPECT_FALSE(common.x > 0 && common.y > 0) << seen.size();
      }
      seen.push_back(box);
    }
    EXPECT_EQ(seen.size(), rewards->AllRewards().size());
  }
}

}  // namespace
