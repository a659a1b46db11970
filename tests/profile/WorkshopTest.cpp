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
  // Opens a group of the current type of part; the first one contains all parts.
  void OpenGroup(int group) {
    Bar().TUTORIAL_GetActiveScrollerItem(group)->Button()->Press();
    world::Play(.3);
  }
  void OpenPaints() {
    OpenParts(Type::Paint);
    OpenGroup(0);
  }
  // Leaves the list of parts and then their groups.
  void ReturnToNodes() {
    for (int i = 0; i < 2; ++i) Press("ButtonBack");
    EXPECT_EQ(view->CurrentState(), State::Nodes);
  }
  // Leaves the customisation, which saves the look.
  void Leave() {
    Press("ButtonBack");
    EXPECT_TRUE(world::Await([&] { return !view->object->IsActive(); }));
  }
  void Return() {
    garage->GotoViewMode(GarageCarViewData::ViewMode::Customize);
    EXPECT_TRUE(world::Await([&] { return view->CurrentState() == State::Nodes; }));
  }
  bool SaysSaved() const {
    const auto texts = garage->object->All<TextLabel>(Scope::Descendants);
    return std::ranges::any_of(texts, [](auto& label) { return label->Text() == UICopy::FloatingText_Saved()->copy(); });
  }
  PartsBar& Bar() { return *view->object->Get<PartsBar>(Scope::Descendants, Inactive::Include); }
  Row<DPart> GetFitted(Type type) { return view->Vehicle()->Visuals()->GetPart(type); }
  // Returns the ids of the visible parts whose button shows this mark.
  std::vector<std::string> MarkedParts(const char* mark) {
    std::vector<std::string> parts;
    for (auto& button : view->object->All<PartButton>(Scope::Descendants))
      if (button->object->FindDescendant(mark)->IsActive()) parts.push_back(button->Data<Row<DPart>>()->id);
    return parts;
  }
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
  // Fits the part immediately.
  Row<DPart> Choose(int index) {
    Bar().ActiveScroller()->InstantFocusOnItem(index);
    world::Frames(2);
    Bar().TUTORIAL_GetActiveScrollerItem(index)->Button()->Press();
    world::Frames(4, .02);
    return Bar().FilteredParts().at(size_t(index));
  }

  Shared<UserCarData> car;
  Ref<GarageCarView> garage;
  Ref<GarageCarViewCustomize> view;
};

// ---- choosing parts

TEST_F(Workshop, NewPartsAreMarkedUntilTheyAreTried) {
  user().GarageData().SetAllPartForLevelNew(car->DCar(), 0);
  OpenParts(Type::Paint);
  EXPECT_TRUE(Bar().TUTORIAL_GetActiveScrollerItem(0)->object->FindDescendant("NewIndicator")->IsActive())
      << "the group isn't marked";
  OpenGroup(0);
  Bar().ActiveScroller()->InstantFocusOnItem(0);
  world::Frames(2);
  EXPECT_FALSE(MarkedParts("NewIndicator").empty());
  const Row<DPart> paint = Choose(Find(Ownership::Owned));
  world::Play(1);
  EXPECT_THAT(MarkedParts("NewIndicator"), testing::Not(testing::Contains(paint->id)));
}

TEST_F(Workshop, TheFittedPartIsHighlighted) {
  OpenPaints();
  EXPECT_THAT(MarkedParts("Highlight"), testing::ElementsAre(GetFitted(Type::Paint)->id)) << "the list doesn't begin there";
  const Row<DPart> paint = Choose(Find(Ownership::Owned));
  world::Play(1);
  EXPECT_THAT(MarkedParts("Highlight"), testing::ElementsAre(paint->id));
}

TEST_F(Workshop, ATriedPartIsDrawnWhileTheCarStandsStill) {
  OpenPaints();
  world::Play(3);  // until the car stands still; its picture is then drawn only after changes
  bool isDrawn = false;
  const Subscription changed = view->Vehicle()->Visuals()->VisualChangesApplied.Add([&](auto&, auto) { isDrawn = false; });
  const Subscription drawn = garage->CarView()->CustomizeGarageView()->Drawn.Add([&] { isDrawn = true; });
  Choose(Find(Ownership::Owned));
  world::Play(1);
  EXPECT_TRUE(isDrawn);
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
  Press("ButtonBack");
  OpenParts(Type::Rim);
  EXPECT_THAT(groups(), testing::AllOf(testing::Contains("Custom"), testing::Not(testing::Contains("Fluro"))));
}

TEST_F(Workshop, AGroupCanBeOpenedAgain) {
  OpenPaints();
  const size_t allPaints = Bar().FilteredParts().size();
  Press("ButtonBack");
  const Ref<TextLabel> heading =
      view->object->FindDescendant("TxtSubheading")->Get<TextLabel>(Scope::Descendants, Inactive::Include);
  for (int i = 0; i < 2; ++i) {
    OpenGroup(1);
    world::Play(1);
    EXPECT_GT(Bar().FilteredParts().size(), 1u);
    EXPECT_LT(Bar().FilteredParts().size(), allPaints);
    EXPECT_TRUE(view->object->Get<PartButton>(Scope::Descendants)) << i;
    EXPECT_EQ(heading->Alpha(), 1);
    Press("ButtonBack");
    world::Play(1);
    EXPECT_FALSE(view->object->Get<PartButton>(Scope::Descendants)) << i;
    EXPECT_EQ(heading->Alpha(), 0) << "the heading remains although no group is open";
  }
}

TEST_F(Workshop, APartThatIsNotOwnedIsOnlyPreviewed) {
  OpenPaints();
  const Row<DPart> own = Choose(Find(Ownership::Owned));
  EXPECT_EQ(GetFitted(Type::Paint), own);
  EXPECT_THAT(MarkedParts("LockIcon"), testing::Not(testing::Contains(own->id)));
  const Row<DPart> locked = Choose(Find(Ownership::Locked));
  EXPECT_EQ(GetFitted(Type::Paint), locked);
  EXPECT_TRUE(car->IsPreviewingPart());
  EXPECT_THAT(MarkedParts("LockIcon"), testing::Contains(locked->id));
  Press("ButtonBack");
  EXPECT_EQ(GetFitted(Type::Paint), own) << "the preview continues after the player has left the list";
}

TEST_F(Workshop, RandomisingTheCarChoosesOwnedParts) {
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
}

TEST_F(Workshop, RandomisingOneTypeOfPartKeepsTheOthers) {
  OpenPaints();
  const Row<DPart> paint = GetFitted(Type::Paint), rim = GetFitted(Type::Rim);
  Choose(Find(Ownership::Locked));
  Press("ButtonRandomisePart");
  EXPECT_NE(GetFitted(Type::Paint), paint);
  EXPECT_TRUE(car->IsPartOwned(GetFitted(Type::Paint)));
  EXPECT_EQ(Bar().SelectedPart(), GetFitted(Type::Paint));
  EXPECT_EQ(GetFitted(Type::Rim), rim);
}

// ---- saving the car's look

TEST_F(Workshop, LeavingWithoutAChangeSavesNothing) {
  Leave();
  EXPECT_TRUE(Sent("carCosmetics").IsNone());
  EXPECT_FALSE(SaysSaved());
}

TEST_F(Workshop, LeavingSavesTheLook) {
  OpenPaints();
  const Row<DPart> paint = Choose(Find(Ownership::Owned));
  ReturnToNodes();
  AnswerWithCurrentParts();
  Leave();
  EXPECT_TRUE(world::Await([&] { return garage->CarInfoView(); }));
  EXPECT_TRUE(SaysSaved());
  EXPECT_EQ(KovraEngine::Vehicles::VehicleDescriptor(Sent("carCosmetics")["carDisplay"].AsText()).GetPart(Type::Paint), paint);
  EXPECT_EQ(car->CarCustomiseData().GetPart(Type::Paint), paint);
  EXPECT_FALSE(car->HasCustomiseDataChanged());
}

TEST_F(Workshop, ALookThatCouldNotBeSavedIsKept) {
  OpenPaints();
  const Row<DPart> paint = Choose(Find(Ownership::Owned));
  ReturnToNodes();
  Refuse("carCosmetics", 700);
  UIPopupManager::HandleBackButton();  // the device's back button does the same
  EXPECT_TRUE(world::Await([&] { return !view->object->IsActive(); }));
  EXPECT_TRUE(UIPopupManager::Instance()->IsPopupOpen(UIPopupType::Message));
  EXPECT_TRUE(logged.Has("700"));

  Return();
  EXPECT_EQ(GetFitted(Type::Paint), paint);
  Allow("carCosmetics");
  AnswerWithCurrentParts();
  Leave();
  EXPECT_EQ(car->CarCustomiseData().GetPart(Type::Paint), paint);
  EXPECT_FALSE(car->HasCustomiseDataChanged());
}

TEST_F(Workshop, AllPicturesOfTheGarageAreThereAfterwards) {
  Leave();
  const Ref<CarUpgradeButton> upgrade = garage->CarInfoView()->object->Get<CarUpgradeButton>(Scope::Descendants);
  for (auto& card : upgrade->object->Child("Cards")->All<RawImage>(Scope::Descendants))
    EXPECT_TRUE(!card->IsEnabled() || card->GetTexture()) << "an image without a texture would be white";
}

// ---- favourite looks

// The player has saved the current look as a favourite, and sees the list of favourites.
struct SavedFavourite : Workshop {
  enum Item { DefaultLook, SavedLook, FreeSlot };  // in the order of the list
  std::string look;

  SavedFavourite() {
    OpenPaints();
    Choose(Find(Ownership::Owned));
    ReturnToNodes();
    look = car->CarCustomiseData().Serialize();
    AnswerWithLooks("carStoreBodykit", 5, "\"1\": \"" + look + "\"");
    Press("ButtonSavePreset");
    EXPECT_TRUE(world::Await([&] { return view->CurrentState() == State::Presets; }));
    EXPECT_EQ(car->GetFavouriteCount(), 1);
    world::Play(.3);
  }
  Ref<PresetScrollItem> Get(Item item) {
    return view->object->FindDescendant("PresetSelector")->All<PresetScrollItem>(Scope::Descendants).at(item);
  }
  bool Shows(Item item, const char* part) { return Get(item)->object->FindDescendant(part)->IsActive(); }
};

TEST_F(SavedFavourite, IsListedBetweenTheDefaultLookAndTheFreeSlots) {
  for (const Item item : {DefaultLook, SavedLook, FreeSlot}) {
    SCOPED_TRACE(int(item));
    EXPECT_EQ(Shows(item, "Free"), item == FreeSlot);
    EXPECT_EQ(Shows(item, "ThumbnailImage"), item != FreeSlot);
    EXPECT_EQ(Shows(item, "ItemNumberBG"), item != FreeSlot);
  }
  const Ref<RawImage> picture = Get(DefaultLook)->object->FindDescendant("ThumbnailImage")->Get<RawImage>();
  EXPECT_TRUE(world::Await([&] { return picture->GetTexture() && picture->IsEnabled(); }));
}

TEST_F(SavedFavourite, IsHighlightedWhileInUse) {
  EXPECT_TRUE(Shows(SavedLook, "Highlight"));
  EXPECT_FALSE(Shows(DefaultLook, "Highlight"));
}

TEST_F(SavedFavourite, IsNotOfferedForSavingAgain) {
  Press("ButtonBack");
  EXPECT_FALSE(view->object->FindDescendant("SavePresetGroup")->IsActive());
}

TEST_F(SavedFavourite, CanBeChosenAgain) {
  Press("ButtonBack");
  Press("ButtonReset");
  EXPECT_NE(car->CarCustomiseData().Serialize(), look);
  EXPECT_EQ(GetFitted(Type::Paint), car->CarCustomiseData().GetPart(Type::Paint)) << "the shown car still has the old paint";
  Press("ButtonPresets");
  ASSERT_EQ(view->CurrentState(), State::Presets);
  Get(SavedLook)->Button()->Press();
  EXPECT_EQ(car->CarCustomiseData().Serialize(), look);
}

TEST_F(SavedFavourite, CanBeDeletedWhileInUse) {
  EXPECT_FALSE(Shows(DefaultLook, "BtnDelete")) << "the look that the car came with can't be deleted";
  EXPECT_TRUE(Shows(SavedLook, "BtnDelete"));
  AnswerWithLooks("carRemoveBodykit", 5, "");
  Get(SavedLook)->object->FindDescendant("BtnDelete")->Get<KovraButton>()->Press();
  world::Play(1);
  OpenMessage()->OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return car->GetFavouriteCount() == 0; }));
  world::Play(.5);
  EXPECT_FALSE(Shows(SavedLook, "BtnDelete")) << "the empty slot still has a delete button";
  EXPECT_EQ(car->CarCustomiseData().Serialize(), look);
}

// ---- slots for favourites, which cost gold

TEST_F(Workshop, SavingALookWithoutAFreeSlotOffersOne) {
  user().InventoryData().ParseItem(Data_Common::CurrencyRewards().Gold(), 1000);
  car->ParseFavourites(ReadJson(R"({"slots": 0})"));
  ASSERT_FALSE(car->IsFavouriteSlotAvailable());
  OpenPaints();
  Choose(Find(Ownership::Owned));
  ReturnToNodes();
  AnswerWithLooks("carBodykitSlots", 1, "");
  AnswerWithLooks("carStoreBodykit", 1, "\"1\": \"" + car->CarCustomiseData().Serialize() + "\"");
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
}

// The player sees the list of favourites, scrolled to the slot that is for sale.
struct SlotForSale : Workshop {
  Ref<SceneObject> presets;
  Ref<PresetScrollItem> forSale;

  SlotForSale() {
    user().InventoryData().ParseItem(Data_Common::CurrencyRewards().Gold(), 1000);
    Press("ButtonPresets");
    presets = view->object->FindDescendant("PresetSelector");
    presets->Get<InfiniteSmoothScroller>(Scope::Descendants)->InstantFocusOnItem(car->GetAllowedFavouriteSlots() + 1);
    forSale = FindItem([](const PresetData& preset) { return preset.PurchaseCost.has_value(); });
  }
  // Returns null if no visible item meets the condition.
  Ref<PresetScrollItem> FindItem(const std::function<bool(const PresetData&)>& condition) const {
    for (auto& item : presets->All<PresetScrollItem>(Scope::Descendants)) {
      const auto preset = item->Data<Shared<PresetData>>();
      const float y = item->rect.ToScreen()(item->rect.Rect().Center()).y;
      if (preset && condition(*preset) && y > 0 && y < Screen::Height()) return item;
    }
    return nullptr;
  }
  void PressSlot() const {
    forSale->Button()->Press();
    world::Play(1);
    ASSERT_TRUE(OpenMessage());
  }
};

TEST_F(SlotForSale, ShowsItsPrice) {
  ASSERT_TRUE(forSale);
  EXPECT_TRUE(forSale->object->FindDescendant("LockedContainer")->IsActive());
  EXPECT_FALSE(forSale->object->FindDescendant("UnlockedContainer")->IsActive());
  EXPECT_EQ(forSale->object->FindDescendant("TxtSlotGoldPrice")->Get<TextLabel>()->Text(),
      std::to_string(car->GetNextFavouriteSlotCost()));
}

TEST_F(SlotForSale, CanStillBeBoughtAfterDeclining) {
  for (int i = 0; i < 2; ++i) {
    PressSlot();
    UIPopupManager::HandleBackButton();
    world::Play(1);
  }
  EXPECT_TRUE(Sent("carBodykitSlots").IsNone()) << "a slot was bought although the player declined";

  const int slots = car->GetAllowedFavouriteSlots(), price = car->GetNextFavouriteSlotCost();
  const std::string look = car->CarCustomiseData().Serialize();
  std::string looks;  // the same one in all slots but the new one
  for (int i = 0; i < slots; ++i) looks += (i ? ", \"" : "\"") + std::to_string(i) + "\": \"" + look + "\"";
  AnswerWithLooks("carBodykitSlots", slots + 1, looks);
  PressSlot();
  OpenMessage()->OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return car->GetAllowedFavouriteSlots() > slots; }));
  EXPECT_EQ(Sent("carBodykitSlots")["items"]["c_Gold"].AsInt(), -price);
  world::Play(1);
  EXPECT_TRUE(FindItem([](const PresetData& preset) { return bool(preset.Favourite); })) << "the list doesn't show the saved looks";
  EXPECT_TRUE(FindItem([](const PresetData& preset) { return !preset.Look && !preset.PurchaseCost; }))
      << "the new slot isn't visible";
}

TEST_F(SlotForSale, StaysEmptyWhenBoughtWithoutALookToSave) {
  const int slots = car->GetAllowedFavouriteSlots();
  AnswerWithLooks("carBodykitSlots", slots + 1, "");
  PressSlot();
  OpenMessage()->OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return car->GetAllowedFavouriteSlots() > slots; }));
  world::Play(1);
  EXPECT_TRUE(Sent("carStoreBodykit").IsNone());
}
