// Looks of a car that the player has saved as favourites, and the slots for them.
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/profile/UserInventoryData.h"
#include "tests/profile/Workshop.h"
#include "ui/workshop/GarageCustomizePresetSelector.h"

using namespace engine;

// The player has saved the current look as a favourite, and sees the list of favourites.
struct SavedFavourite : Workshop {
  enum Item { DefaultLook, SavedLook, FreeSlot };  // values: positions in the list, while one look is saved
  static constexpr int slots = 5;                  // how many looks the player may save
  std::string look;

  SavedFavourite() {
    OpenPaints();
    FitOwnedPart();
    ReturnToNodes();  // returns to the signs on the car
    look = CurrentLook();
    AnswerWithLooks("carStoreBodykit", slots, {look});
    Press("ButtonSavePreset");
    EXPECT_TRUE(world::Await([&] { return view->CurrentState() == State::Presets; }));
    EXPECT_EQ(car->GetFavouriteCount(), 1);
    world::Play(.3);
  }
  Ref<PresetScrollItem> Get(Item item) {
    return view->object->FindDescendant("PresetSelector")->All<PresetScrollItem>(Scope::Descendants).at(item);
  }
  bool Shows(Item item, const char* part) { return Get(item)->object->FindDescendant(part)->IsActive(); }
  bool CanBeDeleted(Item item) { return Shows(item, "BtnDelete"); }
  bool IsHighlighted(Item item) { return Shows(item, "Highlight"); }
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
  AnswerWithLooks("carRemoveBodykit", slots, {});
  Get(SavedLook)->object->FindDescendant("BtnDelete")->Get<KovraButton>()->Press();
  NextMessage().OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return car->GetFavouriteCount() == 0; }));
  world::Play(.5);
  EXPECT_FALSE(CanBeDeleted(SavedLook)) << "the empty slot still has a delete button";
  EXPECT_EQ(CurrentLook(), look);
}

// ---- slots for favourites, which cost gold

TEST_F(Workshop, SavingALookWithoutAFreeSlotOffersASlotForGold) {
  User().InventoryData().ParseItem(Data_Common::CurrencyRewards().Gold(), 1000);
  car->ParseFavourites(ReadJson(R"({"slots": 0})"));
  ASSERT_FALSE(car->IsFavouriteSlotAvailable());
  OpenPaints();
  FitOwnedPart();
  ReturnToNodes();
  AnswerWithLooks("carBodykitSlots", 1, {});
  AnswerWithLooks("carStoreBodykit", 1, {CurrentLook()});
  Press("ButtonSavePreset");
  NextMessage().OnCancelPressed();
  world::Play(1);
  EXPECT_EQ(car->GetFavouriteCount(), 0) << "the player has declined";

  Press("ButtonSavePreset");
  NextMessage().OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return car->GetFavouriteCount() == 1; }));
  EXPECT_TRUE(world::Await([&] { return view->CurrentState() == State::Presets; }));
}

// The player sees the list of favourites, scrolled to the slot that is for sale.
struct SlotForSale : Workshop {
  Ref<SceneObject> presets;
  Ref<PresetScrollItem> forSale;

  SlotForSale() {
    User().InventoryData().ParseItem(Data_Common::CurrencyRewards().Gold(), 1000);
    Press("ButtonPresets");
    presets = view->object->FindDescendant("PresetSelector");
    const int itemForSale = 1 + car->GetAllowedFavouriteSlots();  // after the default look and the slots that the player has
    presets->Get<InfiniteSmoothScroller>(Scope::Descendants)->InstantFocusOnItem(itemForSale);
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
  const int slots = car->GetAllowedFavouriteSlots(), price = car->GetNextFavouriteSlotCost();
  const std::vector<std::string> looks(size_t(slots), CurrentLook());  // each slot except the new slot contains the current look
  AnswerWithLooks("carBodykitSlots", slots + 1, looks);
  PressSlot().OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return car->GetAllowedFavouriteSlots() > slots; }));
  EXPECT_EQ(Sent("carBodykitSlots")["items"]["c_Gold"].AsInt(), -price);
  world::Play(1);
  EXPECT_TRUE(FindItem([](const PresetData& preset) { return bool(preset.Favourite); })) << "the list doesn't show the saved looks";
  EXPECT_TRUE(FindItem([](const PresetData& preset) { return !preset.Look && !preset.PurchaseCost; }))
      << "the new slot isn't visible";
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
