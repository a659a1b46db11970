#pragma once
#include "engine/core/NotBuilt.h"
#include "meta/store/StoreItems.h"
#include "ui/framework/UIPopupBase.h"

namespace UI::Popups {

// Tells what is cheaper now.
class SalePopup : public UIPopupBase {
 public:
  static void ShowSalePopup(const std::vector<engine::Shared<StoreItemData>>&, const ClosedCallback&) { engine::NotBuilt("SalePopup::ShowSalePopup"); }
};

}  // namespace UI::Popups
