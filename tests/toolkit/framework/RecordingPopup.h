#pragma once
#include <string>
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/toolkit/framework/Interface.h"

// A popup with a panel in the middle of the screen.
class RecordingPopup : public UIPopupBase {
 public:
  bool opened = false;  // OnPopupOpened was called
  bool isHint = false;  // the next popup of the same type replaces this popup
  void Begin(ClosedCallback callback) { OnInitialise(std::move(callback)); }
  void OnPopupOpened() override { opened = true; }
  bool IsReplaceable() const override { return isHint; }
};

// Creates the popups' templates. It is a base class, since they have to exist before the interface looks for them.
struct PopupTemplates {
  PopupTemplates() {
    for (const std::string name : {"News", "Conversation", "Settings"})
      engine::Templates::SetText("popups/" + name + "Popup",
          R"({ "rect": "fill", "RecordingPopup": {}, "children": {
                 "Bg": { "Image": {} }, "Panel": { "rect": ["center", 0, 0, 400, 400], "Image": {} } } })");
  }
};

// An interface in which the popups News, Conversation and Settings are RecordingPopups.
struct Popups : PopupTemplates, Interface {
  static constexpr engine::Vector2 besidePopups{30, 30};  // pixels
  std::string closed;                                     // types of the popups that have called back, in this order

  Popups() {
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();  // during the tutorial, a touch beside a popup doesn't close it
  }
  // Returns null if the manager refuses to open the popup.
  engine::Ref<RecordingPopup> Open(UIPopupType type) {
    const auto popup = UIPopupManager::CreatePopup<RecordingPopup>(type);
    const auto record = [this, type](
                            engine::Ref<UIPopupBase>) { closed += std::string(engine::EnumNames<UIPopupType>::Of(type)) + " "; };
    if (popup) popup->Begin({popups.Get(), record});
    return popup;
  }
};
