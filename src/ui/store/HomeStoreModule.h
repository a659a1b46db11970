#pragma once
#include "engine/core/NotBuilt.h"
#include "ui/home/HomeScreenModule.h"

// The store, a tab of the home screen.
class HomeStoreModule : public HomeScreenModule {
 public:
  ENUM_IN_CLASS(StoreScrollerTarget, Else, GoldPack, CashDivider, GoldDivider)
  StoreScrollerTarget currencyTypeRedirection = StoreScrollerTarget::Else;             // where it scrolls when it opens
  void OnCardsRefreshNow() { engine::NotBuilt("HomeStoreModule::OnCardsRefreshNow"); }
};
