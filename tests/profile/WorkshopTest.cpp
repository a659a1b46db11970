#include "engine/interface/Template.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/ui/Copy/FloatingText.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserTutorialData.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "tests/profile/Player.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/garage/CarSelectViewManager.h"
#include "ui/garage/CarUpgradeButton.h"
#include "ui/garage/GarageCarPopup.h"
#include "ui/garage/GarageCarView.h"
#include "ui/garage/GarageCarViewCarInfo.h"
#include "ui/garage/GarageViewManager.h"
#include "ui/workshop/GarageCarViewCustomize.h"
#include "ui/workshop/GarageCustomizeNodeSelector.h"
#include "ui/workshop/GarageCustomizePresetSelector.h"
#include "ui/workshop/PartButtons.h"
#include "ui/workshop/PartsBar.h"
using namespace engine;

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
  void TearDown() override { EXPECT_FALSE(UI::Spinner::IsVisible()) << "a call hasn't hidden the spinner"; }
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
  static Ref<UI::Popups::MessagePopup> OpenMessage() {  // null if there is none
    return UIPopupManager::Instance()->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message);
  }
  // Has the server answer the call with the car's saved looks: JSON members such as "1": "Car=civic;...".
  void AnswerWithLooks(const char* call, int slots, const std::string& looks) {
    const std::string car = R"({"name": "civic", "slots": )" + std::to_string(slots) + R"(, "bodykitSlots": {)" + looks + "}}";
    Answer(call, (R"({"carDetails": )" + car + "}").c_str());
  }
  // Has the server accept the car's current parts.
  void AnswerWithCurrentParts() {
    const std::string parts = car->CarCustomiseData().Serialize();
    Answer("carCosmetics", (R"({"carDetails": {"name": "civic", "display": ")" + parts + "\"}}").c_str());
  }
  // Returns the index of the first part in the bar that isn't fitted, and is or isn't owned.
  enum class Ownership { Owned, Locked };
  int Find(Ownership ownership) {
    const auto& parts = Bar().FilteredParts();
    for (size_t i = 0; i < parts.size(); ++i) {
      const bool isFitted = parts[i] == GetFitted(parts[i]->partType);
      const bool matches = car->IsPartOwned(parts[i]) == (ownership == Ownership::Owned);
      if (matches && !isFitted && !PartsBar::IsEmptyPart(parts[i])) return int(i);
    }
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
  const Row<DPart> paint = Choose(Find(Ownership::Owned));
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
  const Row<DPart> own = Choose(Find(Ownership::Owned));
  EXPECT_EQ(GetFitted(Type::Paint), own);
  EXPECT_EQ(car->CarCustomiseData().GetPart(Type::Paint), own);
  EXPECT_FALSE(isLocked(own));
  const Row<DPart> locked = Choose(Find(Ownership::Locked));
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

  AnswerWithCurrentParts();
  Press("ButtonBack");
  EXPECT_TRUE(world::Await([&] { return garage->CarInfoView() && !view->object->IsActive(); }));
  EXPECT_TRUE(saysSaved());
  EXPECT_EQ(KovraEngine::Vehicles::VehicleDescriptor(Sent("carCosmetics")["carDisplay"].AsText()).GetPart(Type::Paint), own);
  EXPECT_EQ(car->CarCustomiseData().GetPart(Type::Paint), own);
  EXPECT_FALSE(car->HasCustomiseDataChanged());
}

TEST_F(Workshop, ALookThatCouldNotBeSavedIsKept) {
  OpenPaints();
  const Row<DPart> paint = Choose(Find(Ownership::Owned));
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
  AnswerWithCurrentParts();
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
  Choose(Find(Ownership::Owned));
  Press("ButtonBack");
  Press("ButtonBack");
  const std::string look = car->CarCustomiseData().Serialize();
  AnswerWithLooks("carStoreBodykit", 5, "\"1\": \"" + look + "\"");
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
  EXPECT_EQ(GetFitted(Type::Paint), car->CarCustomiseData().GetPart(Type::Paint)) << "the shown car still has the old paint";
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
    const auto preset = item->template Data<Shared<PresetData>>();
    return preset && preset->PurchaseCost;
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
  EXPECT_TRUE(Sent("carBodykitSlots").IsNone()) << "a slot was bought although the player declined";
  const int slots = car->GetAllowedFavouriteSlots(), price = car->GetNextFavouriteSlotCost();
  user().InventoryData().ParseItem(Data_Common::CurrencyRewards().Gold(), 1000);
  const std::string look = "\"" + car->CarCustomiseData().Serialize() + "\"";
  std::string looks;  // the same one in all slots but the new one
  for (int i = 0; i < slots; ++i) looks += (i ? ", \"" : "\"") + std::to_string(i) + "\": " + look;
  AnswerWithLooks("carBodykitSlots", 6, looks);
  (*forSale)->Button()->Press();
  world::Play(1);
  OpenMessage()->OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return car->GetAllowedFavouriteSlots() > slots; }));
  EXPECT_THAT(engine::WriteJson(Sent("carBodykitSlots")), testing::HasSubstr("-" + std::to_string(price)));
  world::Play(1);
  EXPECT_TRUE(std::ranges::any_of(presets->All<PresetScrollItem>(Scope::Descendants), [](auto& item) {
    const auto preset = item->template Data<Shared<PresetData>>();
    return preset && preset->Favourite;
  })) << "the list doesn't show the saved looks";
  EXPECT_TRUE(std::ranges::any_of(presets->All<PresetScrollItem>(Scope::Descendants), [](auto& item) {
    const auto preset = item->template Data<Shared<PresetData>>();
    const float y = item->rect.ToScreen()(item->rect.Rect().Center()).y;
    const bool isFreeSlot = preset && !preset->Look && !preset->PurchaseCost;
    return isFreeSlot && y > 0 && y < Screen::Height();
  })) << "the new slot isn't visible";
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
  Choose(Find(Ownership::Locked));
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
  Choose(Find(Ownership::Owned));
  Press("ButtonBack");
  Press("ButtonBack");
  const std::string look = car->CarCustomiseData().Serialize();
  const int slots = car->GetAllowedFavouriteSlots();
  ASSERT_FALSE(car->IsFavouriteSlotAvailable());
  AnswerWithLooks("carBodykitSlots", slots + 1, "");
  AnswerWithLooks("carStoreBodykit", slots + 1, "\"1\": \"" + look + "\"");
  for (const bool agrees : {false, true}) {
    Press("ButtonSavePreset");
    world::Play(1);
    ASSERT_TRUE(OpenMessage());
    if (agrees) OpenMessage()->OnConfirmPressed();
    else OpenMessage()->OnCancelPressed();
    world::Play(1);
    EXPECT_TRUE(world::Await([&] { return car->GetFavouriteCount() == agrees; })) << agrees;
  }
  EXPECT_TRUE(world::Await([&] { return view->CurrentState() == State::Presets; }));

  // The look is in use, and can still be deleted.
  AnswerWithLooks("carRemoveBodykit", slots + 1, "");
  view->object->FindDescendant("PresetSelector")
      ->All<PresetScrollItem>(Scope::Descendants)[1]
      ->object->FindDescendant("BtnDelete")
      ->Get<KovraButton>()
      ->Press();
  world::Play(1);
  OpenMessage()->OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return car->GetFavouriteCount() == 0; }));
  world::Play(.5);
  for (auto& item : view->object->FindDescendant("PresetSelector")->All<PresetScrollItem>(Scope::Descendants))
    EXPECT_FALSE(item->object->FindDescendant("BtnDelete")->IsActive()) << "the deleted look still has a delete button";
  EXPECT_EQ(car->CarCustomiseData().Serialize(), look);

  // A slot that is bought without a look to save stays empty.
  const auto countSavedLooks = [&] {
    return std::ranges::count(server.Log(), "carStoreBodykit", [](auto& request) { return request.call; });
  };
  const auto savedBefore = countSavedLooks();
  view->ShowFavoriteSlotPurchasePopup();
  world::Play(1);
  OpenMessage()->OnConfirmPressed();
  world::Play(1);
  EXPECT_EQ(countSavedLooks(), savedBefore);
}
