#pragma once
#include "toolkit/framework/UIPopupBase.h"
#include "ui/home/NewsWidgets.h"

class UIScreenBase;

namespace UI::Popups {

// News that the player has to see. Its button may lead somewhere.
class CriticalNewsPopup : public UIPopupBase {
 public:
  // none: another one is open
  static engine::Ref<CriticalNewsPopup> ShowPopup(const NewsItem& news, const ClosedCallback& callback);
  static void ShowWaiting(engine::Ref<UIScreenBase> on);  // one after another, as long as that screen stands
  virtual void Initialise(const NewsItem& news, const ClosedCallback& callback);
  void OnActionClick() {
    hasClickedAction = true;
    OnCloseActionClick();
  }
  void OnCloseActionClick() {
    hasSeen = true;
    ClosePopup();
  }
  void HandleBackButton() override { OnCloseActionClick(); }  // so does a tap beside it
  void OnPopupClosed() override;
  void Declare(engine::Declaration& d) override;

 private:
  void ShowCommunityEvent();
  std::string BuildBodyForCommunityEvent();  // "": there is nothing to tell

  NewsItem newsDataItem;
  bool hasClickedAction = false, hasSeen = false;
  engine::Ref<engine::RawImage> image;
  engine::Ref<engine::TextLabel> category, title, body, buttonLabel;
};

}  // namespace UI::Popups
