#pragma once
#include <string>
#include "toolkit/framework/UIPopupBase.h"
#include "ui/home/NewsWidgets.h"

class UIScreenBase;

namespace UI::Popups {

// News that the player has to see, with a button that may lead somewhere.
class CriticalNewsPopup : public UIPopupBase {
 public:
  // Returns null if news is shown already.
  static engine::Ref<CriticalNewsPopup> ShowPopup(const engine::Shared<NewsDataItem>& news, const ClosedCallback& callback);
  static void ShowPending(engine::Ref<UIScreenBase> screen);  // shows pending news one after another, as long as that screen exists

  // ---- buttons
  void OnActionClick() {  // closes the popup, and then runs the action of the news
    hasClickedAction = true;
    OnCloseActionClick();
  }
  void OnCloseActionClick() {
    hasSeen = true;
    ClosePopup();
  }
  void HandleBackButton() override { OnCloseActionClick(); }  // called for the back key, and for a tap beside the popup

  void OnPopupClosed() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Initialise(const engine::Shared<NewsDataItem>& news, const ClosedCallback& callback);
  void ShowPicture();
  std::string BuildBodyForCommunityEvent() const;  // "" if the news isn't about an event that the game knows
  void LinkToArticleAboutLevels();

  engine::Shared<NewsDataItem> newsDataItem;
  bool hasClickedAction = false;
  bool hasSeen = false;  // closed by the player, not by a change of the screen

  // ---- set by the template
  engine::Ref<engine::RawImage> image;
  engine::Ref<engine::TextLabel> category;
  engine::Ref<engine::TextLabel> title;
  engine::Ref<engine::TextLabel> body;
  engine::Ref<engine::TextLabel> buttonLabel;
};

}  // namespace UI::Popups
