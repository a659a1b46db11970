/*
 * Drives the modules and widgets of the rewards screen directly, without the screen's own flow. A
 * fixture builds the screen from its template and gives a module its rewards and the shared case
 * animation; a test then taps, lets game time pass and checks which named objects are active and
 * what they show. Most of the state is global: the pending rewards, the stored user, the device
 * size. A test therefore sets the values it depends on before it opens a module, because modules
 * read some of them while opening. One test goes through the real screen manager instead, to check
 * where collecting a level leads.
 */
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

// The modules of the rewards screen, outside the screen itself.
struct Cases : Interface {
  Ref<SceneObject> screen;
  // The loaded object is copied, so that flying the case or changing its materials affects this
  // copy and not the resource that later loads may return.
  Ref<CaseAnimation> hall = Resources::Load<CaseAnimation>("CaseAnimation/CaseAnimation")->object->Copy()->Get<CaseAnimation>();

  Cases() {
    // The text must be registered before Make looks the template up by the same name. Reading it
    // from the assets makes the tests run on the real layout, whose object names they search for.
    Templates::SetText("screens/RewardsScreen", ReadAsset("templates/screens/RewardsScreen.json"));
    screen = Templates::Make("screens/RewardsScreen", root->Child("Canvas"));
    hall->Reset();
  }
  // T can be any module with a SetCaseAnimation method. Every module opened in a test gets the
  // same hall, so a test can watch or disturb the animation from outside through that member.
  template <class T> Ref<T> Open(const char* name) {
    const Ref<T> module = screen->Child(name)->Get<T>();
    module->SetCaseAnimation(hall);
    return module;
  }
  // The data is set before the module becomes visible, as showing it starts the opening. Each call
  // finds the same module in the same screen, so a test that opens a second case also checks that
  // nothing of the first one remains.
  Ref<CaseOpeningModule> OpenCase(const Shared<RewardData>& rewards) {
    const Ref<CaseOpeningModule> module = Open<CaseOpeningModule>("CaseOpeningModule");
    module->SetData(rewards, nullptr);
    module->SetVisible(true, Transition::Instant);
    return module;
  }
  // Searches at any depth and uses the result unchecked, so the name must exist in the template
  // even if the object is expected to be hidden.
  bool Shows(const char* name) const { return screen->FindDescendant(name)->IsActive(); }
  static Row<DRewardable> Cash() { return Data_Common::CurrencyRewards().Cash().Get(); }
  // Cars that the sheet lacks are left out, so there may be fewer than six rewards. Tests should
  // compare with AllRewards().size() and not with a fixed number.
  static Shared<RewardData> ManyCards() {
    const auto rewards = MakeShared<RewardData>();
    for (const char* car : {"mini", "civic", "escort", "fordGT", "challengersrt", "daytona2017"})
      if (const auto row = Data_Cars::car().Item(car)) rewards->AddRewards(Row<DRewardable>(row.Get()), 3);
    return rewards;
  }
  static Shared<RewardData> CashReward() {
    const auto rewards = MakeShared<RewardData>();
    rewards->AddRewards(Cash(), 500);
    return rewards;
  }
};

// The car is added before the cash, yet the cash must be shown first: the order comes from the
// module and not from the order of adding.
TEST_F(Cases, GiveCurrenciesFirstAndNewCarsLast) {
  const auto rewards = MakeShared<RewardData>();
  rewards->AddRewards(Row<DRewardable>(Data_Cars::car().Item("mini").Get()), 3);
  rewards->AddRewards(Cash(), 500);
  const Ref<CaseOpeningModule> module = OpenCase(rewards);
  module->OnButtonClick();  // too early
  world::Play(3);
  // One 3D card serves all rewards in turn. The same reference shows 500 for the cash and later 3
  // for the car, so it is looked up only once.
  const Ref<UI::RewardCardView3D> card = screen->FindDescendant("RewardCard")->Get<UI::RewardCardView3D>();
  EXPECT_EQ(card->Data()->Amount, 500);
  EXPECT_EQ(card->State(), UI::RewardCardView3D::ViewState::Front);
  EXPECT_TRUE(Shows("CurrencyRewardInfo"));
  EXPECT_FALSE(Shows("CarRewardInfo"));
  EXPECT_FALSE(Shows("SummaryContainer"));
  // Checked while the cash card is still in front, since the picture has to be loaded before the
  // next tap reveals the car.
  EXPECT_TRUE(world::Await([] { return CarThumbs::LoadedCount() > 0; })) << "the car's picture comes before its card";
  module->OnButtonClick();
  world::Play(2);
  EXPECT_EQ(card->Data()->Amount, 3);
  EXPECT_TRUE(Shows("CarUnlockedMessage"));
  EXPECT_TRUE(Shows("CarRewardInfo"));
  EXPECT_FALSE(Shows("CurrencyRewardInfo"));
  module->OnButtonClick();
  world::Play(1);
  EXPECT_TRUE(Shows("SummaryContainer"));
  EXPECT_TRUE(Shows("SummaryNextButton"));
  EXPECT_FALSE(Shows("RewardCard"));
  // The summary has one card per reward, not per unit: 500 cash and 3 car cards make 2 cards.
  EXPECT_EQ(screen->FindDescendant("SummaryContainer")->All<UI::RewardCardView2D>(Scope::Descendants).size(), 2u);
  module->SetVisible(false, Transition::Instant);
  // The same RewardData is reused without its cash, so the only correct first card is now the
  // car's with the amount 3. A card left over from the first opening would show another amount or
  // come in between.
  rewards->RemoveReward(Data_Common::CurrencyRewards().Cash(), true);
  OpenCase(rewards);
  world::Play(3);
  EXPECT_EQ(card->Data()->Amount, 3) << "the second case still contains a card of the first one";
}

TEST_F(Cases, TheCardsOfTheSummaryAreAsLargeAsTheyFit) {
  const Ref<CaseOpeningModule> module = OpenCase(CashReward());
  world::Play(3);
  module->OnButtonClick();
  world::Play(1);
  ASSERT_TRUE(Shows("SummaryContainer"));
  const RectTransform& container = RectOf(*screen->FindDescendant("SummaryContainer"));
  const RectTransform& cards = RectOf(*screen->FindDescendant("SummaryCardRows"));
  // Portrait comes twice, so that the scale has to recover after landscape and can't just shrink
  // or build on the previous scale.
  for (const Vector2& device : {Vector2(1080, 1920), Vector2(1920, 1080), Vector2(1080, 1920)}) {
    Screen::SetDeviceSize(int(device.x), int(device.y));
    world::Play(.5);
    // The tighter of the two directions decides, with 1.2 as the upper limit. A container of 900 x
    // 600 around cards of 300 x 400 gives 3 and 1.5, so the scale is 1.2; a container of 600 x 300
    // gives 2 and 0.75, so it is 0.75.
    const Vector2 fittingScale = container.Size() / cards.Size();
    EXPECT_NEAR(cards.LocalScale().x, std::min({fittingScale.x, fittingScale.y, 1.2f}), .01f) << "width " << device.x;
  }
}

TEST_F(Cases, ACaseLooksLikeItsKind) {
  // Both kinds are shown by the same hall, so the second round also proves that the materials and
  // clips of the first kind are replaced.
  for (const Row<DCase> openedCase : {Data_Common::SlotCases().Rare(), Data_Common::SlotCases().Legendary()}) {
    // OpenCase passes only the rewards. The kind of the case reaches the module through this
    // global, which must be set first.
    PendingRewards::Current.openedCase = openedCase;
    const Ref<CaseOpeningModule> module = OpenCase(CashReward());
    for (auto& part : hall->CaseTransform()->object->All<MeshRenderer>(Scope::Descendants)) {
      const std::string& name = part->object->name;
      const Ref<Material> material = part->SharedMaterial();
      // Starts as the part's own material, so that parts with other names always pass and only the
      // shell, the logo and the lights are really compared.
      Ref<Material> expected = material;
      if (name == "Shell") expected = openedCase->GetMaterial(CasePart::Body);
      else if (name == "Logo") expected = openedCase->GetLogoMaterial();
      else if (name.starts_with("Light")) expected = openedCase->GetMaterial(CasePart::Lights);
      EXPECT_EQ(material, expected) << name;
    }
    // Exactly one set of clips may be active. If GetClipsName() returns "a", that is the child
    // "a_lower"; all its siblings must be off.
    for (auto& clip : hall->CaseTransform()->object->Child("Clips")->Children())
      EXPECT_EQ(clip->IsActive(), clip->name == openedCase->GetClipsName() + "_lower") << clip->name;
    module->SetVisible(false, Transition::Instant);
  }
  const Ref<RawImage> picture = screen->Get<RawImage>(Scope::Descendants, Inactive::Include);
  // Emptied first, so that a texture found afterwards can only come from ShowIn.
  picture->SetTexture(nullptr);
  hall->ShowIn(picture);
  EXPECT_TRUE(picture->GetTexture());
}

TEST_F(Cases, ACaseFliesToTheGivenPositionAndWidth) {
  hall->ShowImmediately();
  bool hasArrived = false;
  const Vector2 target(.7f, .3f);
  // The position and the width are fractions of the camera's picture: the case should end 70%
  // along x and 30% along y, and take up a tenth of the width.
  hall->FlyTo(target, .1f, To(hall.Get(), [&] { hasArrived = true; }));
  world::Play(1);
  EXPECT_TRUE(hasArrived);
  const Ref<Camera> camera = hall->object->Get<Camera>(Scope::Descendants);
  const auto toPicture = [&](float x) {
    // Converts a point on the case, at half a unit above its origin, to the same fractions of the
    // picture, so it can be compared with the target directly.
    return Vector2(camera->WorldToViewport(hall->CaseTransform()->TransformPoint({x, .5f, 0})));
  };
  EXPECT_LT(Distance(toPicture(0), target), .02f);
  // The case is measured from -1.05 to 1.05 in its own units. These 2.1 units must cover between
  // 0.09 and 0.11 of the picture.
  EXPECT_NEAR(toPicture(1.05f).x - toPicture(-1.05f).x, .1f, .01f);
}

// A case with an advert for a bonus card, whose summary is shown.
struct BonusCard : Cases {
  Ref<CaseOpeningModule> module;

  // The order matters: the player signs in before the calls that wait for a server answer, and
  // tutorials, consent, garage and adverts are ready before the case opens. The kind of case and
  // its bonus flag are also set before OpenCase, since the summary offers the advert only for such
  // a case.
  BonusCard() {
    SignIn();
    UserData& user = Storage::User();
    user.TutorialData().ForceSetAllTutorialProgressComplete();
    AwaitAnswer([&](auto answer) {
      user.SettingsData().SetGDPRConsent({.hasConsentedTerms = true, .hasSeenUnderageShopMessage = true}, answer);
    });
    // The advert test counts the cards of this car, and its lookup in the garage needs the car to
    // be there.
    AwaitAnswer([&](auto answer) { user.GarageData().AddCar(Data_Cars::car().civic(), answer); });
    AdsManager::Init();
    const Row<DCase> openedCase = Data_Common::SlotCases().Rare();
    PendingRewards::Current.openedCase = openedCase;
    openedCase->hasBonusCard = true;
    module = OpenCase(CashReward());
    // The condition itself taps each time it is checked, so the setup doesn't depend on how many
    // taps lead to the summary or on when a tap is accepted.
    EXPECT_TRUE(world::Await([&] {
      module->OnButtonClick();
      return Shows("SummaryWatchAdButton");
    }));
  }
};

TEST_F(BonusCard, IsAddedAfterTheAdvert) {
  EXPECT_TRUE(Shows("SummarySkipButton"));
  EXPECT_FALSE(Shows("SummaryNextButton"));
  std::set<std::string> pictures;
  // Samples the picture 20 times over two seconds. The set keeps only different ones, so more than
  // one entry means that the card cycles through candidates.
  for (int i = 0; i < 20; ++i) {
    pictures.insert(screen->FindDescendant("SummaryWatchAdCard")->Get<Image>()->Sprite());
    world::Play(.1);
  }
  EXPECT_GT(pictures.size(), 1u) << "the advert shows only one of the possible cards";
  // Looks the car up in the stored user on every call, so the count after the advert is a fresh
  // one.
  const auto cards = [] {
    return Storage::User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().civic(), LoanedCars::Include)->GetNumberOfCards();
  };
  const int before = cards();
  module->OnSummaryWatchAdClick();
  world::Play(7);
  EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::RewardBonusCard); }));
  EXPECT_EQ(cards(), before + 1);
  EXPECT_FALSE(Shows("SummaryNextButton"));
  EXPECT_FALSE(Shows("SummaryWatchAdButton"));
  world::Play(1);
  EXPECT_THAT(Texts(popups->CurrentPopup()->object), testing::IsSupersetOf({"CIVIC EJ1", "x1"}));
  // A new reward is put in place, so that finding none after the press proves that the button went
  // on with the pending rewards.
  PendingRewards::Current.rewards = CashReward();
  popups->CurrentPopup()->object->FindDescendant("NextButton")->Get<KovraButton>()->Press();
  world::Play(1);
  EXPECT_FALSE(PendingRewards::Current.rewards) << "the rewards screen continues";
}

TEST_F(BonusCard, CanBeDoneWithoutIfTheServerRefusesIt) {
  HttpServer refusing;
  refusing.Put(
      "/.*", [](const httplib::Request&, httplib::Response& reply) { reply.set_content(R"({"error": 700})", "text/plain"); });
  refusing.Start();
  // Redirected only now, after the fixture has signed in and added the car with the usual answers.
  // From here on every request gets the error, including the one for the bonus card.
  Storage::ServerSettings().SetServerURL(refusing.Address() + "/");
  module->OnSummaryWatchAdClick();
  world::Play(7);
  EXPECT_TRUE(world::Await([&] { return Shows("SummaryNextButton"); }));
}

TEST_F(Cases, ACardWhoseAnimationFailsDoesNotBlockThePlayer) {
  const Ref<CaseOpeningModule> module = OpenCase(CashReward());
  // Removes the callback after OpenCase, so that whatever was connected while opening is lost and
  // the card's arrival is never reported. The tap hint must still appear, or the player would be
  // stuck.
  hall->OnSpitCard = {};
  world::Play(3);
  ASSERT_TRUE(Shows("TapHint"));
  module->OnButtonClick();
  world::Play(1);
  EXPECT_TRUE(Shows("SummaryNextButton"));
}

TEST_F(Cases, CurrencyPanelsCountUpToTheNewBalance) {
  const auto panel = Templates::Make("widgets/currency-reward-info", screen)->Get<UI::CurrencyRewardInfoPanel>();
  const auto shown = [&] { return panel->object->FindDescendant("YourCurrencyAmount")->Get<TextLabel>()->Text(); };
  auto& money = Data_Common::CurrencyRewards();
  const std::tuple<Row<DRewardable>, Row<DCopy>, Row<DCopy>> currencies[] = {
      {money.Cash().Get(), UICopy::General_Cash(), UICopy::Rewards_Your_Cash()},
      {money.Gold().Get(), UICopy::General_Gold(), UICopy::Rewards_Your_Gold()}};
  for (auto& [currency, name, balanceLabel] : currencies) {
    // The balance is stored with the reward already in it, so the panel has to start at 2000 - 900
    // = 1100 and count up to 2000.
    Storage::User().InventoryData().ParseItem(currency, 2000);  // including the reward
    panel->Bind(MakeShared<UI::RewardItemData>(UI::RewardItemData{currency, 900}));
    EXPECT_THAT(Texts(panel->object), testing::IsSupersetOf({name->copy(), balanceLabel->copy(), std::string("1,100")}));
    panel->Animate();
    world::Play(.3);
    // After 0.3 seconds the number must lie on the way, showing neither end. Half a second later
    // it must have arrived exactly.
    EXPECT_THAT(shown(), testing::AllOf(testing::Ne("1,100"), testing::Ne("2,000")));
    world::Play(.5);
    EXPECT_EQ(shown(), "2,000");
    // The stored user outlives the panel, so the balance is reset after each currency.
    Storage::User().InventoryData().ParseItem(currency, 0);
  }
}

TEST_F(Cases, ACarPanelShowsThePowerOfThePlayersOwnCar) {
  // Makes a new panel on each call, so the number reflects the garage at that moment. atoi returns
  // 0 for a text that doesn't start with a number, which the check for more than 0 then catches.
  const auto shownPI = [&] {
    const auto panel = Templates::Make("widgets/car-reward-info", screen)->Get<UI::CarRewardInfoPanel>();
    panel->Bind(MakeShared<UI::RewardItemData>(UI::RewardItemData{Data_Cars::car().civic().Get(), 3}));
    panel->Animate();
    EXPECT_THAT(Texts(panel->object), testing::IsSupersetOf({"x3", "Honda"}));
    return std::atoi(panel->object->FindDescendant("PIBar/Value")->Get<TextLabel>()->Text().c_str());
  };
  const int newCarPI = shownPI();
  EXPECT_GT(newCarPI, 0);
  bool isNew = false;
  // Gives the player an upgraded car of the same type. The second panel must show its higher value
  // instead of that of a new car.
  Storage::User().GarageData().ParseCar(
      "own civic", ReadJson(R"({"name": "civic", "display": "Car=civic", "upgrade": 10000})"), isNew);
  EXPECT_GT(shownPI(), newCarPI);
}

TEST_F(Cases, ANewLevelCanBeCollectedAfterItsAnimation) {
  const Ref<UI::LevelUpModule> module = Open<UI::LevelUpModule>("LevelUpModule");
  module->SetVisible(true, Transition::Instant);
  world::Play(2);
  EXPECT_TRUE(Shows("Badge"));
  EXPECT_FALSE(Shows("ButtonCollect"));
  EXPECT_TRUE(screens->IsInputLocked());
  const auto cars = [&] { return module->object->All<UI::LevelUpNewCar>(Scope::Descendants); };
  // Takes the first car unchecked, so it may be called only once the list is known to have one.
  const auto position = [&] { return cars()[0]->object->Transform()->Position().x; };
  ASSERT_TRUE(world::Await([&] { return !cars().empty(); }));
  world::Frames();
  const float initialPosition = position();
  world::Play(8);
  EXPECT_TRUE(Shows("ButtonCollect"));
  EXPECT_FALSE(screens->IsInputLocked());
  EXPECT_GT(cars().size(), 1u);
  EXPECT_EQ(position(), initialPosition) << "the first car moves when others are added";
  // The cars belong to the level being reached, while the user still has the old one: at level 4,
  // all of them must have the unlock level 5.
  for (auto& car : cars()) EXPECT_EQ(car->Data()->userUnlockLevel, Storage::User().UserLevel() + 1);

  module->SetVisible(false, Transition::Instant);
  module->SetVisible(true, Transition::Instant);
  world::Play(1);
  // One second in, the animation still holds the input lock, as the first run showed at two
  // seconds. The lock belongs to the screens and not to the module, so hiding the module has to
  // release it.
  module->SetVisible(false, Transition::Instant);  // closed during the animation
  world::Play(.1);
  EXPECT_FALSE(screens->IsInputLocked());
}

TEST_F(Cases, CollectingANewLevelLeadsToTheNextScreen) {
  // The level is calculated again after the points change, so that both agree when the screen
  // reads them.
  const auto setUpgradePoints = [](int points) {
    Storage::User().SetBonusUpgradePoints(points);
    Storage::User().CalculateUserLevel();
  };
  // Not the first level, for which there is a tutorial.
  Storage::User().InventoryData().ParseItem(Data_Common::CurrencyRewards().Level().Get(), 2);
  setUpgradePoints(5000);
  Go(UIScreenType::Home);
  Go(UIScreenType::Rewards);
  const Ref<SceneObject> collect = UIScreenManager::GetCurrentScreenInstance()->object->FindDescendant("ButtonCollect");
  // Both conditions are needed: onClick is called directly below and would not be held back by the
  // input lock as a real tap is.
  ASSERT_TRUE(world::Await([&] { return collect->IsActive() && !screens->IsInputLocked(); }));
  setUpgradePoints(0);  // the player has collected it on another device: the server isn't asked
  collect->Get<KovraButton>()->onClick();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Home; }));
}

TEST_F(Cases, SkippingTheLevelAnimationEndsAtTheRightPlace) {
  const Ref<UI::LevelUpModule> module = Open<UI::LevelUpModule>("LevelUpModule");
  module->SetVisible(true, Transition::Instant);
  ASSERT_TRUE(Await([&] { return Shows("Badge"); }));
  // Six taps, a tenth of a second apart, interrupt the animation at different stages. However it
  // is cut short, the module must end exactly at its origin.
  for (int i = 0; i < 6; ++i) {
    Tap({100, 100});
    world::Play(.1);
  }
  world::Play(2);
  const Vector3 place = module->object->Transform()->LocalPosition();
  EXPECT_TRUE(Shows("ButtonCollect")) << place.x << ", " << place.y;
  EXPECT_EQ(place, Vector3(0)) << place.x << ", " << place.y;
}

TEST_F(Cases, LongCarNamesAreReadableOnLevelCards) {
  constexpr float readableSize = 26;  // units
  const Ref<UI::LevelUpNewCar> card = screen->FindDescendant("CarToClone")->Get<UI::LevelUpNewCar>();
  card->Bind(Data_Cars::car().brzsti());
  card->PlayReveal();
  world::Play(1);
  // Takes the size from the finished layout, so that a name shrunk to fit its card is noticed.
  EXPECT_GE(card->object->FindDescendant("CarNameText")->Get<TextLabel>()->Layout().fontSize, readableSize);
}

TEST_F(Cases, ACardFlipsOnceAndOnlyWithAReward) {
  const Ref<UI::RewardCardView3D> card = screen->FindDescendant("RewardCard")->Get<UI::RewardCardView3D>();
  card->object->SetActive(true);
  card->FlipToFront();  // without a reward
  EXPECT_EQ(card->State(), UI::RewardCardView3D::ViewState::Back);
  int flips = 0;
  const Subscription subscription = card->FlippedToFrontComplete.Add([&] { ++flips; });
  // The qualified name calls the base class's Bind for a reward row, whatever the 3D card declares
  // under the same name.
  card->UI::RewardCardView2D::Bind(Row<DRewardable>(Data_Cars::car().Item("mini").Get()));
  // Both requests come before any time passes, so the second one meets a flip that is still
  // running. It must not start another or report completion twice.
  card->FlipToFront();
  card->FlipToFront();
  world::Play(1);
  EXPECT_EQ(flips, 1);
}

TEST_F(Cases, CardTexturesAreSharedAndReferenceCounted) {
  using Pictures = UI::RewardCardTextures;
  const Row<DRewardable> cash = Data_Common::CurrencyRewards().Cash().Get();
  EXPECT_FALSE(Pictures::Unload(cash));
  // The two loads make two references to one texture. The first Unload leaves one, so UnloadUnused
  // keeps the texture; the second leaves none, and UnloadUnused destroys it. The Ref doesn't keep
  // it alive and then tests as false.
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
  // The tile receives a pointer to a local object, which has to live as long as the tile may use
  // it.
  item->SetupReward(&paint, 1, false);
  EXPECT_TRUE(tile->Child("PaintPanel")->IsActive());
  item->SetupReward(car, 3, true);
  // The tile is reused, so each setup must also switch off what the previous reward had switched
  // on.
  EXPECT_FALSE(tile->Child("PaintPanel")->IsActive());
  EXPECT_TRUE(tile->Child("CarThumbnail")->IsActive());
  EXPECT_EQ(amount(), "<size=75%>x</size>3");
  EXPECT_EQ(tile->Child("ManufacturerLogo")->Get<Image>()->Sprite(), car->GetManufacturerIcon());
  item->SetupReward(Data_Common::CurrencyRewards().Cash().Get(), 12500, false);
  EXPECT_EQ(amount(), "12,500");
}

// However fast the player taps, cards and info panels end at the same position.
TEST_F(Cases, CardsKeepTheirPlaceHoweverFastThePlayerTaps) {
  const Ref<CaseOpeningModule> module = OpenCase(ManyCards());
  const auto positions = [&] {
    return std::pair(RectOf(*screen->FindDescendant("RewardCard")).AnchoredPosition(),
        RectOf(*screen->FindDescendant("InfoPanelContainer")).AnchoredPosition());
  };
  world::Play(4);
  // The first card has come to rest after four seconds, and its place is the reference for all
  // later cards.
  const auto positionsAtRest = positions();
  for (int tap = 0; tap < 8; ++tap) {
    module->OnButtonClick();
    world::Frames(5);
  }
  world::Play(3);
  // The positions are comparable only while a card is in front, so there must be enough rewards
  // for the taps not to reach the summary.
  ASSERT_FALSE(Shows("SummaryContainer"));
  EXPECT_EQ(positions(), positionsAtRest);
}

TEST_F(Cases, TheCardsOfTheSummaryDoNotOverlap) {
  const auto rewards = ManyCards();
  const Ref<CaseOpeningModule> module = OpenCase(rewards);
  ASSERT_TRUE(world::Await([&] {
    module->OnButtonClick();
    return Shows("SummaryContainer");
  }));
  for (const Vector2& device : {Vector2(1080, 1920), Vector2(1920, 1080)}) {
    Screen::SetDeviceSize(int(device.x), int(device.y));
    world::Play(2);
    std::vector<Box> previousCards;
    for (auto& card : screen->FindDescendant("SummaryContainer")->All<UI::RewardCardView2D>(Scope::Descendants)) {
      const RectTransform& rect = RectOf(*card->object);
      // Each card is reduced by 4 units on every side before it is converted to screen
      // coordinates, so that touching or slightly overlapping edges are allowed. A card 200 units
      // wide counts as 192.
      const Box box{rect.ToScreen()(rect.Rect().min + Vector2(4)), rect.ToScreen()(rect.Rect().max - Vector2(4))};
      EXPECT_GT(box.min.x, 0);
      EXPECT_GT(box.min.y, 0);
      EXPECT_LT(box.max.x, device.x);
      EXPECT_LT(box.max.y, device.y);
      for (const Box& other : previousCards) {
        const Vector2 overlap = box.Intersection(other).Size();
        // Two cards overlap only if they do so in both directions, so the smaller value decides.
        // An intersection of 20 x 300 fails, while cards side by side have no positive width in
        // common and pass.
        EXPECT_LE(std::min(overlap.x, overlap.y), 0) << "card " << previousCards.size();
      }
      previousCards.push_back(box);
    }
    // No reward may be missing from the summary. This also keeps the loop above from passing with
    // no cards at all.
    EXPECT_EQ(previousCards.size(), rewards->AllRewards().size());
  }
}

}  // namespace
