#pragma once
#include "engine/core/NotBuilt.h"
#include "meta/store/StoreItems.h"
#include "ui/home/HomeScreenModule.h"

// The store, a tab of the home screen.
class HomeStoreModule : public HomeScreenModule {
 public:
  ENUM_IN_CLASS(StoreScrollerTarget, Else, GoldPack, CashDivider, GoldDivider)
  StoreScrollerTarget currencyTypeRedirection = StoreScrollerTarget::Else;             // where it scrolls when it opens
  bool CanShow(const std::any& item) const override { return item.type() != typeid(engine::Shared<StoreOfferData>); }    // offers aren't shown yet
  void OnCardsRefreshNow() { engine::NotBuilt("HomeStoreModule::OnCardsRefreshNow"); }
};
