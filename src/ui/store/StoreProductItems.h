#pragma once
#include "ui/store/StoreScrollItem.h"

namespace engine {
class Animator;
}

// Items that the store always sells. Each shows a record of its kind: Shared<StoreCaseItemData> and so on.
namespace UI::Store {

// A case
class StoreCaseScrollItem : public StoreScrollItem {
 public:
  engine::Shared<StoreCaseItemData> ItemData() const { return Data<engine::Shared<StoreCaseItemData>>(); }
  void SetCaseCosts();  // shows the current price, with or without a sale
  void OnSaleTimerExpired() override {
    if (ItemData()->EndSale()) ForceRefreshData();
  }
  void AtEnable() override {
    if (Data()) SetCaseCosts();  // a sale may have begun or ended while the item was hidden
  }
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override;

 private:
  void SetBackground();  // shows the colour of the case's rarity

  engine::Ref<engine::SceneObject> rareBackground;
  engine::Ref<engine::SceneObject> epicBackground;
  engine::Ref<engine::SceneObject> legendaryBackground;
};

// A pack of cash, paid with gold
class StoreCashScrollItem : public StoreScrollItem {
 public:
  engine::Shared<StoreCashItemData> ItemData() const { return Data<engine::Shared<StoreCashItemData>>(); }
  void OnSaleTimerExpired() override {
    if (ItemData()->EndSale()) ForceRefreshData();
  }

 protected:
  void InitData() override;
};

// A pack of gold, paid with real money
class StoreGoldScrollItem : public StoreScrollItem {
 public:
  engine::Shared<StoreGoldItemData> ItemData() const { return Data<engine::Shared<StoreGoldItemData>>(); }
  void SetGoldBg(bool isGold);      // larger packs have a golden background
  engine::Routine HighlightPack();  // draws attention to a pack with enough gold for what the player wants to buy
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override;

 private:
  engine::Ref<engine::SceneObject> goldBg;
  engine::Ref<engine::SceneObject> greyBg;
  engine::Ref<engine::Animator> anim;
  float animationDelay = .7f;  // s from the call of HighlightPack until the animation begins
};

// Base of all other items that cost real money, such as the removal of adverts
class StoreGenericScrollItem : public StoreScrollItem {
 public:
  engine::Shared<StoreGenericItemData> ItemData() const { return Data<engine::Shared<StoreGenericItemData>>(); }

 protected:
  void InitData() override {}  // each subclass shows its own parts
};

// The removal of adverts
class StoreRemoveAdsScrollItem : public StoreGenericScrollItem {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override;

 private:
  Label descriptionLabel;
};

}  // namespace UI::Store
