#pragma once
#include "engine/core/NotBuilt.h"

namespace UI {

// The bar on top of most screens: who plays, and what the player owns.
class Header {
 public:
  static void SetInfoPanelVisible(bool, bool) { engine::NotBuilt("Header::SetInfoPanelVisible"); }
  static void SetAllowAnimatedCurrencyUpdate(bool) { engine::NotBuilt("Header::SetAllowAnimatedCurrencyUpdate"); }
  static void UpdateMoneyImmediately() { engine::NotBuilt("Header::UpdateMoneyImmediately"); }
  static void UpdateMoney(bool, bool) { engine::NotBuilt("Header::UpdateMoney"); }     // cash, gold
  static void UpdatePower() { engine::NotBuilt("Header::UpdatePower"); }
  static void Reset() { engine::NotBuilt("Header::Reset"); }
};

}  // namespace UI
