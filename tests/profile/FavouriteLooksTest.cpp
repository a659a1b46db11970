// Looks of a car that the player has saved as favourites, and the slots for them.
#include <functional>
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/profile/UserInventoryData.h"
#include "tests/profile/Workshop.h"
#include "ui/workshop/GarageCustomizePresetSelector.h"

using namespace engine;

// The player has saved the current look as a favourite, and sees the list of favourites.
struct SavedFavourite : Workshop {
  // The first items of the list. Four free slots follow.
  enum Item { DefaultLook, SavedLook, FreeSlot };
  static constexpr int allowedFavourites = 5;
  std::string look;

  SavedFavourite() {
    OpenPaints();
    FitOwnedPart();
    ReturnToNodes();
    look = CurrentLook();
    AnswerWithLooks("carStoreBodykit", allowedFavourites, {look});
    Press("ButtonSavePreset");
    EXPECT_TRUE(world::Await([&] { return view->CurrentState() == State::Presets; }));
    EXPECT_EQ(car->GetFavouriteCount(), 1);
    world::Play(transition);
  }
  Ref<PresetScrollItem> Get(Item item) {
    return view->object->FindDescendant("PresetSelector")->All<PresetScrollItem>(Scope::Descendants).at(item);
  }
  // child: an object in the item's template
  bool Shows(Item item, const char* child) { return Get(item)->object->FindDescendant(child)->IsActive(); }
  bool CanBeDeleted(Item item) { return Shows(item, "BtnDelete"); }
  bool IsHighlighted(Item item) { return Shows(item, "Highlight"); }
};

TEST_F(SavedFavourite, IsListedBetweenTheDefaultLookAndTheFreeSlots) {
  for (const Item item : {DefaultLook, SavedLook}) {
    EXPECT_TRUE(Shows(item, "ThumbnailImage")) << item;
    EXPECT_TRUE(Shows(item, "ItemNumberBG")) << item;
    EXPECT_FALSE(Shows(item, "Free")) << item;
  }
  EXPECT_FALSE(Shows(FreeSlot, "ThumbnailImage"));
  EXPECT_FALSE(Shows(FreeSlot, "ItemNumberBG"));
  EXPECT_TRUE(Shows(FreeSlot, "Free"));
}

TEST_F(SavedFavourite, FollowsAPictureOfTheDefaultLook) {
  const Ref<RawImage> picture = Get(DefaultLook)->object->FindDescendant("ThumbnailImage")->Get<RawImage>();
  EXPECT_TRUE(world::Await([&] { return picture->GetTexture() && picture->IsEnabled(); }));
}

TEST_F(SavedFavourite, IsHighlightedWhileInUse) {
  EXPECT_TRUE(IsHighlighted(SavedLook));
  EXPECT_FALSE(IsHighlighted(DefaultLook));
}

TEST_F(SavedFavourite, IsNotOfferedForSavingAgain) {
  Press("ButtonBack");
  EXPECT_FALSE(view->object->FindDescendant("SavePresetGroup")->IsActive());
}

TEST_F(SavedFavourite, CanBeChosenAgain) {
  Press("ButtonBack");
  Press("ButtonReset");
  EXPECT_NE(CurrentLook(), look);
  EXPECT_EQ(GetFitted(Type::Paint), car->CarCustomiseData().GetPart(Type::Paint)) << "the shown car still has the old paint";
  Press("ButtonPresets");
  ASSERT_EQ(view->CurrentState(), State::Presets);
  Get(SavedLook)->Button()->Press();
  EXPECT_EQ(CurrentLook(), look);
}

TEST_F(SavedFavourite, CanBeDeletedWhileInUse) {
  EXPECT_FALSE(CanBeDeleted(DefaultLook)) << "the look that the car came with";
  EXPECT_TRUE(CanBeDeleted(SavedLook));
  AnswerWithLooks("carRemoveBodykit", allowedFavourites, {});
  Get(SavedLook)->object->FindDescendant("BtnDelete")->Get<KovraButton>()->Press();
  NextMessage().OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return car->GetFavouriteCount() == 0; }));
  world::Play(transition);
  EXPECT_FALSE(CanBeDeleted(SavedLook)) << "the empty slot still has a delete button";
  EXPECT_EQ(CurrentLook(), look);
}

// ---- buying slots for favourites

// The player tries to save a look, but has no slot for it. The game offers a slot for gold.
struct LookWithoutSlot : Workshop {
  LookWithoutSlot() {
    User().InventoryData().ParseItem(Data_Common::CurrencyRewards().Gold(), 1000);
    car->ParseFavourites(ReadJson(R"({"slots": 0})"));
    OpenPaints();
    FitOwnedPart();
    ReturnToNodes();
    AnswerWithLooks("carBodykitSlots", 1, {});
    AnswerWithLooks("carStoreBodykit", 1, {CurrentLook()});
    Press("ButtonSavePreset");
  }
};

TEST_F(LookWithoutSlot, IsNotSavedIfThePlayerDeclines) {
  NextMessage().OnCancelPressed();
  world::Play(1);
  EXPECT_EQ(car->GetFavouriteCount(), 0);
}

TEST_F(LookWithoutSlot, IsSavedOnceThePlayerHasBoughtASlot) {
  NextMessage().OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return car->GetFavouriteCount() == 1; }));
  EXPECT_TRUE(world::Await([&] { return view->CurrentState() == State::Presets; }));
}

// The player sees the list of favourites, scrolled to the slot that is for sale.
struct SlotForSale : Workshop {
  Ref<SceneObject> list;
  Ref<PresetScrollItem> forSale;

  SlotForSale() {
    User().InventoryData().ParseItem(Data_Common::CurrencyRewards().Gold(), 1000);
    Press("ButtonPresets");
    list = view->object->FindDescendant("PresetSelector");
    const int itemForSale = 1 + car->GetAllowedFavouriteSlots();  // after the default look and the slots that the player has
    list->Get<InfiniteSmoothScroller>(Scope::Descendants)->InstantFocusOnItem(itemForSale);
    forSale = FindVisibleItem([](const PresetData& preset) { return preset.PurchaseCost.has_value(); });
  }
  // Returns null if no visible item meets the condition.
  Ref<PresetScrollItem> FindVisibleItem(const std::function<bool(const PresetData&)>& condition) const {
    for (auto& item : list->All<PresetScrollItem>(Scope::Descendants)) {
      const auto preset = item->Data<Shared<PresetData>>();
      if (preset && condition(*preset) && IsOnScreen(*item)) return item;
    }
    return nullptr;
  }
  static bool IsOnScreen(PresetScrollItem& item) {
    const float y = item.rect.ToScreen()(item.rect.Rect().Center()).y;
    return y > 0 && y < Screen::Height();
  }
  UI::Popups::MessagePopup& PressSlot() const {  // returns the question that appears
    forSale->Button()->Press();
    return NextMessage();
  }
};

TEST_F(SlotForSale, ShowsItsPrice) {
  ASSERT_TRUE(forSale);
  EXPECT_TRUE(forSale->object->FindDescendant("LockedContainer")->IsActive());
  EXPECT_FALSE(forSale->object->FindDescendant("UnlockedContainer")->IsActive());
  EXPECT_EQ(forSale->object->FindDescendant("TxtSlotGoldPrice")->Get<TextLabel>()->Text(),
      std::to_string(car->GetNextFavouriteSlotCost()));
}

TEST_F(SlotForSale, IsOfferedAgainAfterDeclining) {
  for (int i = 0; i < 2; ++i) {
    PressSlot();
    UIPopupManager::HandleBackButton();
    world::Play(1);
  }
  EXPECT_TRUE(Sent("carBodykitSlots").IsNone()) << "a slot was bought although the player declined";
}

TEST_F(SlotForSale, IsFreeOnceItIsBought) {
  const int slots = car->GetAllowedFavouriteSlots();
  const int price = car->GetNextFavouriteSlotCost();
  const std::vector<std::string> looks(size_t(slots), CurrentLook());  // fills all slots except the new one
  AnswerWithLooks("carBodykitSlots", slots + 1, looks);
  PressSlot().OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return car->GetAllowedFavouriteSlots() > slots; }));
  EXPECT_EQ(Sent("carBodykitSlots")["items"]["c_Gold"].AsInt(), -price);

  world::Play(1);
  const auto hasLook = [](const PresetData& preset) { return bool(preset.Favourite); };
  const auto isFree = [](const PresetData& preset) { return !preset.Look && !preset.PurchaseCost; };
  EXPECT_TRUE(FindVisibleItem(hasLook)) << "the list doesn't show the saved looks";
  EXPECT_TRUE(FindVisibleItem(isFree)) << "the new slot isn't visible";
}

// The player buys the slot in the list, not with the save button, so no look is saved.
TEST_F(SlotForSale, StaysEmptyWhenBoughtInTheList) {
  const int slots = car->GetAllowedFavouriteSlots();
  AnswerWithLooks("carBodykitSlots", slots + 1, {});
  PressSlot().OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return car->GetAllowedFavouriteSlots() > slots; }));
  world::Play(1);
  EXPECT_TRUE(Sent("carStoreBodykit").IsNone());
}
