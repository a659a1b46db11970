#pragma once
#include "engine/core/NotBuilt.h"
#include "ui/framework/UIPopupBase.h"
#include "ui/home/NewsDataItem.h"

namespace UI::Popups {

// The game's news: a list, and one article at a time.
class NewsPopup : public UIPopupBase {
 public:
  static void RefreshAndShow(const ClosedCallback&) { engine::NotBuilt("NewsPopup::RefreshAndShow"); }
};

// News that the player has to see.
class CriticalNewsPopup : public UIPopupBase {
 public:
  static void ShowPopup(engine::Shared<NewsDataItem>, const ClosedCallback&) { engine::NotBuilt("CriticalNewsPopup::ShowPopup"); }
};

}  // namespace UI::Popups
