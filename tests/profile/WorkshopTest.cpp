#include "engine/interface/Template.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/ui/Copy/FloatingText.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/services/AdsManager.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "tests/profile/Player.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/garage/CarSelectViewManager.h"
#include "ui/garage/CarUpgradeButton.h"
#include "ui/garage/GarageCarPopup.h"
#include "ui/garage/GarageCarView.h"
#include "ui/garage/GarageCarViewCarInfo.h"
#include "ui/garage/GarageRushPopup.h"
#include "ui/garage/GarageViewManager.h"
#include "ui/garage/StatBar.h"
#include "ui/workshop/GarageCarViewCustomize.h"
#include "ui/workshop/GarageCustomizeNodeSelector.h"
#include "ui/workshop/GarageCustomizePresetSelector.h"
#include "ui/workshop/PartButtons.h"
#include "ui/workshop/PartsBar.h"
using namespace engine;

// The server calls of the buttons in a car's garage, and how the player sees their results.
TEST_F(Player, UpgradesAndRepairsAreCelebrated) {
  Start(existingPlayer);
  user().TutorialData().ForceSetAllTutorialProgressComplete();
  Templates::Make("ui/UI", nullptr)->Get<UIScreenManager>()->SetEnabled(false);
  const auto civic = user().GarageData().GetCar("g1"), escort = user().GarageData().GetCar("g2");
  user().InventoryData().ParseItem(civic->DCar(), 50);
  user().InventoryData().ParseItem(Data_Common::CurrencyRewards().Cash(), 100000);
  GarageCarPopupSettings settings;
  settings.GarageViewData.CarList = {civic->DCar(), escort->DCar()};
  settings.GarageViewData.SelectedCar = civic->DCar();
  const Ref<GarageCarPopup> garage = GarageCarPopup::Open(settings);
  auto press = [](Component& in, const char* name) {
    in.object->FindDescendant(name)->Get<KovraButton>()->Press();
    world::Play(1);
  };
  auto index = [&] { return garage->object->FindDescendant("ValueText")->Get<TextLabel>()->Text(); };
  auto opened = [](UIPopupType type) { return UIPopupManager::Instance()->GetPopupInstance(type); };
  world::Play(2);

  const auto bars = [&] {
    std::vector<float> lengths;
    for (auto& bar : garage->object->All<StatBar>(Scope::Descendants))
      lengths.push_back(RectOf(*bar->object->FindDescendant("BarValue")).Size().x);
    return lengths;
  };
  const std::string before = index();
  const std::vector<float> barsBefore = bars();
  press(*garage, "ButtonUpgrade");
  Answer("carUpgrade", R"({"carDetails": {"name": "civic", "upgrade": 526}})");
  ASSERT_TRUE(opened(UIPopupType::Garage_Purchase));
  press(*opened(UIPopupType::Garage_Purchase), "PurchaseButton");
  EXPECT_TRUE(world::Await([&] { return civic->GetUpgradeLevel() > 0; }));
  const Ref<KovraEngine::Vehicles::Vehicle> car = garage->GarageView()->CarView()->GetCurrentVehicle();
  const Ref<SceneObject> plate = garage->object->FindDescendant("TierInfo/Flash");
  std::set<std::string> seen;
  float nearest = 1e9f;  // pixels, from a card to the car
  bool isBlinking = false;
  for (int frame = 0; frame < 450; ++frame) {  // duration of the celebration
    world::Frames();
    for (auto& card : garage->object->FindDescendant("CardFoldout")->Children())
      if (card->name.ends_with("(Clone)"))
        nearest = std::min(nearest, Distance(Vector2(RectOf(*card).Position()), garage->GarageView()->CarScreenPosition(0)));
    if (garage->object->FindDescendant("CarParticles")->IsActive()) seen.insert("sparks fly");
    if (RectOf(*garage->object->FindDescendant("ModelText")).LocalScale().x > 1.02f) seen.insert("its name swells");
    if (garage->object->FindDescendant("TierGainText")->IsActive())
      seen.insert("it has gained " + garage->object->FindDescendant("TierGainText")->Get<TextLabel>()->Text());
    if (car->object->Transform()->LocalScale().y > 1.01f) seen.insert("cards hit the car");
    if (car->PaintMaterial->GetFloat("_InvincibleGlow") > .5f) seen.insert("it shines");
    isBlinking = plate->IsSwitchedOn() && plate->Get<Graphic>()->Alpha() > 0;
    if (isBlinking) seen.insert("its plate blinks");
  }
  const std::string gain = "+" + std::to_string(civic->CurrentPerformanceIndex() - std::stoi(before));
  EXPECT_THAT(seen,
      testing::ElementsAre(
          "cards hit the car", "it has gained " + gain, "it shines", "its name swells", "its plate blinks", "sparks fly"));
  EXPECT_FALSE(isBlinking) << "for ever";
  EXPECT_LT(nearest, 150);
  EXPECT_FALSE(opened(UIPopupType::Garage_Purchase));
  EXPECT_NE(index(), before);
  for (size_t i = 0; i < barsBefore.size(); ++i) EXPECT_GT(bars()[i], barsBefore[i]) << i;
  EXPECT_FALSE(garage->object->FindDescendant("LevelUpSkipButton")->IsActive()) << "the skip button remains after the animation";
  const int best = civic->UpgradeData()->CalculatePI(civic->UpgradeData()->maxUpgradeLevel);
  EXPECT_TRUE(index().starts_with(std::to_string(civic->CurrentPerformanceIndex()))) << index();
  EXPECT_THAT(index(), testing::HasSubstr("/" + std::to_string(best))) << "how strong it can be made";

  press(*garage, "ScrollArrowRight");
  ASSERT_TRUE(garage->SelectedCar() == escort->DCar());
  press(*garage, "RepairInfo");
  Answer("carRepairNow", R"({"carDetails": {"name": "escort", "damage": 0}})");
  ASSERT_TRUE(opened(UIPopupType::Garage_Rush));
  press(*opened(UIPopupType::Garage_Rush), "BtnRush");
  EXPECT_TRUE(world::Await([&] { return escort->Damage() == 0; }));
  bool hasShone = false;
  for (int frame = 0; frame < 100; ++frame) {
    world::Frames();
    hasShone |= garage->object->FindDescendant("RepairedFx")->IsActive();
  }
  EXPECT_TRUE(hasShone);
  EXPECT_FALSE(opened(UIPopupType::Garage_Rush));
}

TEST_F(Player, ACarAtItsLastLevelCannotBeUpgraded) {
  std::string profile = existingPlayer;
  // Above the last level, so that no level-up is celebrated as well.
  profile.replace(profile.find(R"("c_Level": 3)"), 12, R"("c_Level": 30)");
  Start(profile.c_str());
  user().TutorialData().ForceSetAllTutorialProgressComplete();
  Templates::Make("ui/UI", nullptr)->Get<UIScreenManager>()->SetEnabled(false);
  user().InventoryData().ParseItem(Data_Common::CurrencyRewards().Cash(), 10'000'000);
  Answer("carUpgrade", R"({"carDetails": {"name": "civic", "upgrade": 10000}})");
  for (const bool isSkipped : {false, true}) {
    const auto civic = user().GarageData().GetCar("g1");
    user().InventoryData().ParseItem(civic->DCar(), 5000);
    civic->ParseServerCarData(ReadJson(R"({"name": "civic", "upgrade": 9000})"));
    ASSERT_FALSE(civic->IsMaxUpgradeLevel());
    GarageCarPopupSettings settings;
    settings.GarageViewData.CarList = {civic->DCar()};
    const Ref<GarageCarPopup> garage = GarageCarPopup::Open(settings);
    world::Play(2);
    const Ref<SceneObject> upgrade = garage->object->FindDescendant("ButtonUpgrade");
    const Ref<SceneObject> skip = garage->object->FindDescendant("LevelUpSkipButton");
    upgrade->Get<KovraButton>()->Press();
    world::Play(1);
    UIPopupManager::Instance()->CurrentPopup()->object->FindDescendant("PurchaseButton")->Get<KovraButton>()->Press();
    ASSERT_TRUE(world::Await([&] { return skip->IsActive(); }));
    EXPECT_TRUE(upgrade->IsActive()) << "the button stays visible while its cards fly away";
    if (isSkipped) skip->Get<KovraButton>()->Press();
    else world::Play(9);
    EXPECT_FALSE(upgrade->IsActive());
    EXPECT_FALSE(skip->IsActive());
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
  }
}

TEST_F(Player, AnAdvertShortensARepair) {
  Start(existingPlayer);
  user().TutorialData().ForceSetAllTutorialProgressComplete();
  Answer("profileSetGDPRSettings", R"({"gdprSettings": {"consentedToTerms": 1}})");
  AwaitAnswer([&](auto answer) {
    user().SettingsData().SetGDPRConsent({.hasConsentedTerms = true, .hasSeenUnderageShopMessage = true}, answer);
  });
  Templates::Make("ui/UI", nullptr)->Get<UIScreenManager>()->SetEnabled(false);
  AdsManager::Init();
  const auto escort = user().GarageData().GetCar("g2");
  GarageCarPopupSettings settings;
  settings.GarageViewData.CarList = {escort->DCar()};
  const Ref<GarageCarPopup> garage = GarageCarPopup::Open(settings);
  world::Play(2);
  const auto condition = [&] {
    return RectOf(*garage->object->FindDescendant("RepairInfo")->FindDescendant("BarFill")).AnchorMax().x;
  };
  const float before = condition();
  Answer("carSpeedupRepair", R"({"carDetails": {"name": "escort", "damage": 30, "next": 1800000100, "changeInterval": 300}})");
  for (const char* button : {"CloseButton", "BtnWatchAd"}) {
    garage->object->FindDescendant("RepairInfo")->Get<KovraButton>()->Press();
    world::Play(1);
    const Ref<UIPopupBase> popup = UIPopupManager::Instance()->GetPopupInstance(UIPopupType::Garage_Rush);
    ASSERT_TRUE(popup);
    popup->object->FindDescendant(button)->Get<KovraButton>()->Press();
    world::Play(7);
    EXPECT_TRUE(world::Await([&] { return !popup; }));
    world::Play(1);
    EXPECT_NEAR(condition(), button == std::string("CloseButton") ? before : .7f, .01f);
  }
  EXPECT_EQ(Sent("carSpeedupRepair")["carID"].ToText(), "g2");
}

TEST_F(Player, TheFirstRepairsAreFree) {
  Start(existingPlayer);
  user().TutorialData().SetTutorialProgress(Tutorial::VersusRace2, 1);
  Templates::Make("ui/UI", nullptr)->Get<UIScreenManager>()->SetEnabled(false);
  const auto escort = user().GarageData().GetCar("g2");
  int answers = 0;
  GarageRushPopup::ShowRushRepairPopup(escort, Then([&](Ref<UIPopupBase>) { ++answers; }));
  world::Play(1);
  EXPECT_TRUE(Sent("carRepairNow").IsNone()) << "a conversation comes before the repair";
  Answer("carRepairNow", R"({"carDetails": {"name": "escort", "damage": 0}})");
  UIPopupManager::Instance()->GetPopupInstance<UI::Popups::ConversationPopup>(UIPopupType::Conversation)->ClosePopup();
  EXPECT_TRUE(world::Await([&] { return answers == 1; }));
  EXPECT_EQ(escort->Damage(), 0);
  EXPECT_THAT(engine::WriteJson(Sent("carRepairNow")), testing::Not(testing::HasSubstr("-")));
}

// A car on the customisation screen.
struct Workshop : Player {
  using Type = DPart::ePartType;
  using State = GarageCarViewCustomize::State;

  Workshop() {
    Start(existingPlayer);
    user().TutorialData().ForceSetAllTutorialProgressComplete();
    const Ref<UIScreenManager> screens = Templates::Make("ui/UI", nullptr)->Get<UIScreenManager>();
    screens->SetEnabled(false);
    Templates::Make("widgets/Spinner", screens->Canvas()->object);
    UI::Spinner::Hide();
    car = user().GarageData().GetCar("g1");
    GarageCarPopupSettings settings;
    settings.GarageViewData.CarList = {car->DCar()};
    settings.GarageViewData.SelectedCar = car->DCar();
    settings.GarageViewData.Mode = GarageCarViewData::ViewMode::Customize;
    garage = GarageCarPopup::Open(settings)->GarageView();
    EXPECT_TRUE(world::Await([&] { return garage->CustomizeView()->CurrentState() == State::Nodes; }));
    view = garage->CustomizeView();
    world::Play(1);
  }
  void TearDown() override { EXPECT_FALSE(UI::Spinner::IsVisible()) << "something waits for ever"; }
  void Press(const char* name) {
    view->object->FindDescendant(name)->Get<KovraButton>()->Press();
    world::Play(.3);
  }
  void OpenParts(Type type) {
    view->object->Get<GarageCustomizeNodeSelector>(Scope::Descendants, Inactive::Include)
        ->TUTORIAL_GetNode(type)
        ->object->FindDescendant("Content")
        ->Get<KovraButton>()
        ->Press();
    world::Play(.5);
  }
  void OpenPaints() {  // all paints
    OpenParts(Type::Paint);
    Bar().TUTORIAL_GetActiveScrollerItem(0)->Button()->Press();
    world::Play(.3);
  }
  PartsBar& Bar() { return *view->object->Get<PartsBar>(Scope::Descendants, Inactive::Include); }
  Row<DPart> GetFitted(Type type) { return view->Vehicle()->Visuals()->GetPart(type); }
  // Returns the index of the first part that is or isn't owned, and isn't fitted.
  int Find(bool owned) {
    const auto& parts = Bar().FilteredParts();
    for (int i = 0; i < int(parts.size()); ++i)
      if (parts[size_t(i)] != GetFitted(parts[size_t(i)]->partType) && !PartsBar::IsEmptyPart(parts[size_t(i)]) &&
          car->IsPartOwned(parts[size_t(i)]) == owned)
        return i;
    return -1;
  }
  Row<DPart> Choose(int index) {
    Bar().ActiveScroller()->InstantFocusOnItem(index);
    world::Frames(2);
    Bar().TUTORIAL_GetActiveScrollerItem(index)->Button()->Press();
    world::Frames(4, .02);  // it is fitted immediately
    return Bar().FilteredParts().at(size_t(index));
  }

  Shared<UserCarData> car;
  Ref<GarageCarView> garage;
  Ref<GarageCarViewCustomize> view;
};

TEST_F(Workshop, ATriedPartIsShownImmediatelyAndMarked) {
  user().GarageData().SetAllPartForLevelNew(car->DCar(), 0);
  OpenParts(Type::Paint);
  EXPECT_TRUE(Bar().TUTORIAL_GetActiveScrollerItem(0)->object->FindDescendant("NewIndicator")->IsActive());
  Bar().TUTORIAL_GetActiveScrollerItem(0)->Button()->Press();
  world::Play(.3);
  const auto marked = [&](const char* mark) {  // visible parts that have this mark
    std::vector<std::string> parts;
    for (auto& button : view->object->All<PartButton>(Scope::Descendants))
      if (button->object->FindDescendant(mark)->IsActive()) parts.push_back(button->Data<Row<DPart>>()->id);
    return parts;
  };
  EXPECT_THAT(marked("Highlight"), testing::ElementsAre(GetFitted(Type::Paint)->id)) << "the list begins there";
  Bar().ActiveScroller()->InstantFocusOnItem(0);
  world::Frames(2);
  EXPECT_FALSE(marked("NewIndicator").empty());
  world::Play(3);  // the car stands still
  bool isDrawn = false;
  const Subscription changed = view->Vehicle()->Visuals()->VisualChangesApplied.Add([&](auto&, auto) { isDrawn = false; });
  const Subscription drawn = garage->CarView()->CustomizeGarageView()->Drawn.Add([&] { isDrawn = true; });
  const Row<DPart> paint = Choose(Find(true));
  world::Play(1);
  EXPECT_TRUE(isDrawn);
  EXPECT_THAT(marked("Highlight"), testing::ElementsAre(paint->id));
  EXPECT_THAT(marked("NewIndicator"), testing::Not(testing::Contains(paint->id)));
}

TEST_F(Workshop, EachTypeOfPartHasItsOwnGroups) {
  const auto groups = [&] {
    std::set<std::string> names;
    for (auto& button : view->object->All<SubCategoryButton>(Scope::Descendants))
      if (button->Data()) names.insert(button->Data<Shared<SubCategoryData>>()->Copy->copy());
    return names;
  };
  OpenParts(Type::Paint);
  EXPECT_THAT(groups(), testing::Contains("Fluro"));
  for (int i = 0; i < 2; ++i) {  // a group can be opened again
    Bar().TUTORIAL_GetActiveScrollerItem(1)->Button()->Press();
    world::Play(.3);
    EXPECT_GT(Bar().FilteredParts().size(), 1u);
    EXPECT_TRUE(view->object->Get<PartButton>(Scope::Descendants)) << i;
    const Ref<TextLabel> heading =
        view->object->FindDescendant("TxtSubheading")->Get<TextLabel>(Scope::Descendants, Inactive::Include);
    world::Play(1);
    EXPECT_EQ(heading->Alpha(), 1);
    Press("ButtonBack");
    world::Play(1);
    EXPECT_EQ(heading->Alpha(), 0) << "no group is open";
    EXPECT_FALSE(view->object->Get<PartButton>(Scope::Descendants)) << i;
  }
  Press("ButtonBack");
  OpenParts(Type::Rim);
  EXPECT_THAT(groups(), testing::AllOf(testing::Contains("Custom"), testing::Not(testing::Contains("Fluro"))));
}

TEST_F(Workshop, OnlyOwnedPartsAreSaved) {
  const auto saysSaved = [&] {
    const auto texts = garage->object->All<TextLabel>(Scope::Descendants);
    return std::ranges::any_of(texts, [](auto& label) { return label->Text() == UICopy::FloatingText_Saved()->copy(); });
  };
  Press("ButtonBack");  // nothing has to be saved
  EXPECT_TRUE(world::Await([&] { return !view->object->IsActive(); }));
  EXPECT_FALSE(saysSaved());
  garage->GotoViewMode(GarageCarViewData::ViewMode::Customize);
  EXPECT_TRUE(world::Await([&] { return view->CurrentState() == State::Nodes; }));
  world::Play(1);
  OpenPaints();
  const auto isLocked = [&](Row<DPart> part) {
    for (auto& button : view->object->All<PartButton>(Scope::Descendants))
      if (button->Data<Row<DPart>>() == part) return button->object->FindDescendant("LockIcon")->IsActive();
    return false;
  };
  const Row<DPart> own = Choose(Find(true));
  EXPECT_EQ(GetFitted(Type::Paint), own);
  EXPECT_EQ(car->CarCustomiseData().GetPart(Type::Paint), own);
  EXPECT_FALSE(isLocked(own));
  const Row<DPart> locked = Choose(Find(false));
  EXPECT_EQ(GetFitted(Type::Paint), locked);
  EXPECT_TRUE(car->IsPreviewingPart());
  EXPECT_TRUE(isLocked(locked));
  const size_t all = Bar().FilteredParts().size();
  Press("ButtonBack");  // to the groups of paints
  Bar().TUTORIAL_GetActiveScrollerItem(1)->Button()->Press();
  world::Play(.3);
  EXPECT_LT(Bar().FilteredParts().size(), all);
  Press("ButtonBack");
  EXPECT_EQ(GetFitted(Type::Paint), own);
  EXPECT_EQ(view->CurrentState(), State::Parts);
  Press("ButtonBack");
  EXPECT_EQ(view->CurrentState(), State::Nodes);

  Answer("carCosmetics",
      ("{\"carDetails\": {\"name\": \"civic\", \"display\": \"" + car->CarCustomiseData().Serialize() + "\"}}").c_str());
  Press("ButtonBack");
  EXPECT_TRUE(world::Await([&] { return garage->CarInfoView() && !view->object->IsActive(); }));
  EXPECT_TRUE(saysSaved());
  EXPECT_EQ(KovraEngine::Vehicles::VehicleDescriptor(Sent("carCosmetics")["carDisplay"].AsText()).GetPart(Type::Paint), own);
  EXPECT_EQ(car->CarCustomiseData().GetPart(Type::Paint), own);
  EXPECT_FALSE(car->HasCustomiseDataChanged());
}

TEST_F(Workshop, ALookThatCouldNotBeSavedIsKept) {
  OpenPaints();
  const Row<DPart> paint = Choose(Find(true));
  Press("ButtonBack");
  Press("ButtonBack");
  Refuse("carCosmetics", 700);
  UIPopupManager::HandleBackButton();  // the device's back button does the same
  EXPECT_TRUE(world::Await([&] { return !view->object->IsActive(); }));
  EXPECT_TRUE(UIPopupManager::Instance()->IsPopupOpen(UIPopupType::Message));
  EXPECT_TRUE(logged.Has("700"));

  garage->GotoViewMode(GarageCarViewData::ViewMode::Customize);
  EXPECT_TRUE(world::Await([&] { return view->CurrentState() == State::Nodes; }));
  EXPECT_EQ(GetFitted(Type::Paint), paint);
  Allow("carCosmetics");
  Answer("carCosmetics",
      ("{\"carDetails\": {\"name\": \"civic\", \"display\": \"" + car->CarCustomiseData().Serialize() + "\"}}").c_str());
  Press("ButtonBack");
  EXPECT_TRUE(world::Await([&] { return !view->object->IsActive(); }));
  EXPECT_EQ(car->CarCustomiseData().GetPart(Type::Paint), paint);
  EXPECT_FALSE(car->HasCustomiseDataChanged());
  const Ref<CarUpgradeButton> upgrade = garage->CarInfoView()->object->Get<CarUpgradeButton>(Scope::Descendants);
  for (auto& card : upgrade->object->Child("Cards")->All<RawImage>(Scope::Descendants))
    EXPECT_TRUE(!card->IsEnabled() || card->GetTexture()) << "an image without a texture would be white";
}

TEST_F(Workshop, WholeLooksCanBeSaved) {
  OpenPaints();
  Choose(Find(true));
  Press("ButtonBack");
  Press("ButtonBack");
  const std::string look = car->CarCustomiseData().Serialize();
  Answer("carStoreBodykit",
      ("{\"carDetails\": {\"name\": \"civic\", \"slots\": 5, \"bodykitSlots\": {\"1\": \"" + look + "\"}}}").c_str());
  Press("ButtonSavePreset");
  EXPECT_TRUE(world::Await([&] { return view->CurrentState() == State::Presets; }));
  EXPECT_EQ(car->GetFavouriteCount(), 1);
  world::Play(.3);
  const auto looks = view->object->FindDescendant("PresetSelector")->All<PresetScrollItem>(Scope::Descendants);
  for (const size_t i : {0, 1, 2}) {
    const auto shows = [&](const char* part) { return looks[i]->object->FindDescendant(part)->IsActive(); };
    EXPECT_EQ(shows("Free"), (i == 2)) << i;
    EXPECT_EQ(shows("ThumbnailImage"), (i < 2)) << i;
    EXPECT_EQ(shows("ItemNumberBG"), (i < 2)) << i;
  }
  const Ref<RawImage> picture = looks[0]->object->FindDescendant("ThumbnailImage")->Get<RawImage>();
  EXPECT_TRUE(world::Await([&] { return picture->GetTexture() && picture->IsEnabled(); }));
  for (const size_t i : {0, 1})
    for (const char* part : {"BtnDelete", "Highlight"})  // the saved look is in use; the car's default look can't be deleted
      EXPECT_EQ(looks[i]->object->FindDescendant(part)->IsActive(), i == 1) << part;
  Press("ButtonBack");
  EXPECT_FALSE(view->object->FindDescendant("SavePresetGroup")->IsActive());  // it has already been saved
  Press("ButtonReset");
  EXPECT_NE(car->CarCustomiseData().Serialize(), look);
  EXPECT_EQ(GetFitted(Type::Paint), car->CarCustomiseData().GetPart(Type::Paint)) << "the car in sight has it, too";
  Press("ButtonPresets");
  ASSERT_EQ(view->CurrentState(), State::Presets);
  view->object->FindDescendant("PresetSelector")->All<PresetScrollItem>(Scope::Descendants)[1]->Button()->Press();
  EXPECT_EQ(car->CarCustomiseData().Serialize(), look);
}

TEST_F(Workshop, AFavouriteSlotCanStillBeBoughtAfterDeclining) {
  Press("ButtonPresets");
  const Ref<SceneObject> presets = view->object->FindDescendant("PresetSelector");
  presets->Get<InfiniteSmoothScroller>(Scope::Descendants)->InstantFocusOnItem(car->GetAllowedFavouriteSlots() + 1);
  const auto items = presets->All<PresetScrollItem>(Scope::Descendants);
  const auto forSale = std::ranges::find_if(items, [](auto& item) {
    const auto place = item->template Data<Shared<PresetData>>();
    return place && place->PurchaseCost;
  });
  ASSERT_NE(forSale, items.end());
  EXPECT_TRUE((*forSale)->object->FindDescendant("LockedContainer")->IsActive());
  EXPECT_FALSE((*forSale)->object->FindDescendant("UnlockedContainer")->IsActive());
  EXPECT_EQ((*forSale)->object->FindDescendant("TxtSlotGoldPrice")->Get<TextLabel>()->Text(),
      std::to_string(car->GetNextFavouriteSlotCost()));
  for (int i = 0; i < 2; ++i) {
    (*forSale)->Button()->Press();
    world::Play(1);
    ASSERT_TRUE(UIPopupManager::Instance()->IsPopupOpen(UIPopupType::Message)) << i;
    UIPopupManager::HandleBackButton();
    world::Play(1);
  }
  EXPECT_TRUE(Sent("carBodykitSlots").IsNone()) << "nobody has agreed to pay";
  const int places = car->GetAllowedFavouriteSlots(), price = car->GetNextFavouriteSlotCost();
  user().InventoryData().ParseItem(Data_Common::CurrencyRewards().Gold(), 1000);
  const std::string look = "\"" + car->CarCustomiseData().Serialize() + "\"";  // saved in all other places
  std::string kept;
  for (int i = 0; i < places; ++i) kept += (i ? ", \"" : "\"") + std::to_string(i) + "\": " + look;
  Answer("carBodykitSlots", ("{\"carDetails\": {\"name\": \"civic\", \"slots\": 6, \"bodykitSlots\": {" + kept + "}}}").c_str());
  (*forSale)->Button()->Press();
  world::Play(1);
  UIPopupManager::Instance()->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return car->GetAllowedFavouriteSlots() > places; }));
  EXPECT_THAT(engine::WriteJson(Sent("carBodykitSlots")), testing::HasSubstr("-" + std::to_string(price)));
  world::Play(1);
  EXPECT_TRUE(std::ranges::any_of(presets->All<PresetScrollItem>(Scope::Descendants), [](auto& item) {
    const auto place = item->template Data<Shared<PresetData>>();
    return place && place->Favourite;
  })) << "the list knows them all";
  EXPECT_TRUE(std::ranges::any_of(presets->All<PresetScrollItem>(Scope::Descendants), [](auto& item) {
    const auto place = item->template Data<Shared<PresetData>>();
    const float y = item->rect.ToScreen()(item->rect.Rect().Center()).y;
    return place && !place->Look && !place->PurchaseCost && y > 0 && y < Screen::Height();
  })) << "the new one is in sight";
}

TEST_F(Workshop, RandomisingChoosesOwnedParts) {
  const std::string before = car->CarCustomiseData().Serialize();
  const Ref<SceneObject> reset = view->object->FindDescendant("ButtonReset");
  EXPECT_FALSE(reset->IsActive());
  Press("ButtonRandomise");
  world::Play(1);
  EXPECT_NE(car->CarCustomiseData().Serialize(), before);
  for (int type = int(Type::Front); type <= int(Type::Decal); ++type)
    EXPECT_TRUE(!GetFitted(Type(type)) || car->IsPartOwned(GetFitted(Type(type)))) << GetFitted(Type(type))->id;
  EXPECT_TRUE(reset->IsActive());
  Press("ButtonReset");
  world::Play(1);
  EXPECT_EQ(car->CarCustomiseData().Serialize(), before);
  EXPECT_FALSE(reset->IsActive());

  OpenPaints();
  const Row<DPart> paint = GetFitted(Type::Paint), rim = GetFitted(Type::Rim);
  Choose(Find(false));
  Press("ButtonRandomisePart");
  EXPECT_NE(GetFitted(Type::Paint), paint);
  EXPECT_TRUE(car->IsPartOwned(GetFitted(Type::Paint)));
  EXPECT_EQ(GetFitted(Type::Rim), rim);
  EXPECT_EQ(Bar().SelectedPart(), GetFitted(Type::Paint));
}

TEST_F(Workshop, SavingALookWithoutAFreeSlotOffersOne) {
  user().InventoryData().ParseItem(Data_Common::CurrencyRewards().Gold(), 1000);
  car->ParseFavourites(engine::ReadJson(R"({"slots": 0})"));
  OpenPaints();
  Choose(Find(true));
  Press("ButtonBack");
  Press("ButtonBack");
  const std::string look = car->CarCustomiseData().Serialize();
  const auto answer = [&](const char* call, int slots, const std::string& kept) {
    Answer(call,
        ("{\"carDetails\": {\"name\": \"civic\", \"slots\": " + std::to_string(slots) + ", \"bodykitSlots\": {" + kept + "}}}")
            .c_str());
  };
  const auto asked = [&] { return UIPopupManager::Instance()->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message); };
  const int places = car->GetAllowedFavouriteSlots();
  ASSERT_FALSE(car->IsFavouriteSlotAvailable());
  answer("carBodykitSlots", places + 1, "");
  answer("carStoreBodykit", places + 1, "\"1\": \"" + look + "\"");
  for (const bool agrees : {false, true}) {
    Press("ButtonSavePreset");
    world::Play(1);
    ASSERT_TRUE(asked());
    if (agrees) asked()->OnConfirmPressed();
    else asked()->OnCancelPressed();
    world::Play(1);
    EXPECT_TRUE(world::Await([&] { return car->GetFavouriteCount() == agrees; })) << agrees;
  }
  EXPECT_TRUE(world::Await([&] { return view->CurrentState() == State::Presets; }));

  // The look is in use, and can still be deleted.
  answer("carRemoveBodykit", places + 1, "");
  view->object->FindDescendant("PresetSelector")
      ->All<PresetScrollItem>(Scope::Descendants)[1]
      ->object->FindDescendant("BtnDelete")
      ->Get<KovraButton>()
      ->Press();
  world::Play(1);
  asked()->OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return car->GetFavouriteCount() == 0; }));
  world::Play(.5);
  for (auto& item : view->object->FindDescendant("PresetSelector")->All<PresetScrollItem>(Scope::Descendants))
    EXPECT_FALSE(item->object->FindDescendant("BtnDelete")->IsActive()) << "the deleted look still has a delete button";
  EXPECT_EQ(car->CarCustomiseData().Serialize(), look);

  // A place that is bought later stays empty.
  const auto kept = [&] { return std::ranges::count(server.Log(), "carStoreBodykit", [](auto& asked) { return asked.call; }); };
  const auto before = kept();
  view->ShowFavoriteSlotPurchasePopup();
  world::Play(1);
  asked()->OnConfirmPressed();
  world::Play(1);
  EXPECT_EQ(kept(), before);
}
