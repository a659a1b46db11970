#pragma once
#include <any>
#include <cstddef>
#include <functional>
#include <utility>
#include "engine/animation/Tween.h"
#include "engine/interface/Canvas.h"
#include "toolkit/framework/UIPopupType.h"

// Base of all popups. The panel grows in and shrinks out; the backdrop covers the screen or the popup below. A popup can't be
// closed in its first quarter of a second, nor when onCheckCanClose returns false. The popup manager owns and destroys it.
class UIPopupBase : public engine::Component {
 public:
  using ClosedCallback = engine::Callback<engine::Ref<UIPopupBase>>;

  UIPopupType PopupType() const { return popupType; }
  engine::Ref<engine::RectTransform> RectTransform() const { return &engine::RectOf(*object); }
  engine::Ref<engine::RectTransform> Panel() const { return panel; }
  engine::Ref<engine::Canvas> Canvas() const { return canvas; }
  const ClosedCallback& OnClosedCallback() const { return onClosedCallback; }
  bool IsModal() const { return m_Modal; }  // a blocker behind the panel takes the touches beside it
  void SetModal(bool to) { m_Modal = to; }
  bool IsOpening() const { return isOpening; }
  bool IsClosing() const { return isClosing; }
  bool AllowModalClickToClose() const { return allowModalClickToClose; }  // a tap beside the panel acts like the back key
  void SetAllowModalClickToClose(bool to) { allowModalClickToClose = to; }
  void EnableInput(bool to);  // false: disables all buttons of the popup
  void AdjustBackground();    // fits the backdrop to the popup; subclasses call it again after changing the panel's size

  std::function<bool(engine::Ref<UIPopupBase>)> onCheckCanClose;  // returns false to keep the popup open
  engine::Event<engine::Ref<UIPopupBase>> Destroyed;  // sent before the popup is destroyed, whether or not it was closed

  // Fills the popup with the content passed to UIPopupManager::Open. An override casts it to the type that it expects, and calls
  // OnInitialise.
  virtual void OpenWith(const std::any&, ClosedCallback closed) { OnInitialise(std::move(closed)); }
  virtual bool IsReplaceable() const { return false; }  // true: closes when another popup of its type opens
  virtual void AnimateIn();
  virtual void ClosePopup();
  virtual void AnimateOut();
  virtual void OnPopupOpened() {}  // called once the panel has grown in; never without a panel or during a change of screens
  virtual void OnPopupClosed();
  virtual void HandleBackButton() { ClosePopup(); }
  virtual bool TakesBackButton() const { return true; }  // false leaves the key to the screen below

  void AtCreation() override;
  void AtFirstFrame() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  virtual void OnModalBackgroundClicked() {  // handler for a button on the popup's own backdrop
    if (allowModalClickToClose) ClosePopup();
  }

 protected:
  // Plays the opening sound and stores the callback. Every subclass has to call it once it knows what to show.
  void OnInitialise(ClosedCallback closeCallback);
  // The result of functions that show a popup, if the manager has refused to create it: null. The callback isn't called.
  static std::nullptr_t CouldNotCreatePopup(const ClosedCallback&) { return nullptr; }
  void StayOpen();  // reopens a popup that was closing, since it has more to show

  // ---- set by templates
  engine::Ref<engine::RectTransform> panel;  // optional
  engine::Ref<engine::Graphic> bg;           // the backdrop; optional
  bool autoFullscreenBg = true;              // the backdrop covers the whole screen
  bool m_Modal = true;
  bool allowModalClickToClose = true;
  bool animateInOnStart = true;  // the popup appears with AnimateIn

  engine::Ref<engine::CanvasGroup> canvasGroup;  // EnableInput uses it to disable the buttons

 private:
  friend class UIPopupManager;

  virtual bool TakesTouchesWhileMoving() const { return false; }  // true: its buttons also work while it opens and closes
  void SetShielded(bool to);                                      // true: blocks all buttons of the popup
  void EndOpening();                                              // the popup can be closed from now on
  void AtPanelOpen() {                                            // the panel's animation has ended
    OnPopupOpened();
    EnableInput(true);
  }
  void CoverPopupBelow(UIPopupBase& below);
  void CoverScreen();

  // ---- set by the manager
  UIPopupType popupType = UIPopupType::None;  // the type requested from it
  bool isRemoved = false;                     // the manager has already removed the popup, which must happen only once
  bool startsAtBottom = false;                // the popup will be placed below all others once it is activated (SetPopupAsFirst)

  ClosedCallback onClosedCallback;
  engine::Ref<engine::Canvas> canvas;
  engine::Ref<engine::SceneObject> shield;  // invisible, over all buttons while they are blocked

  bool isOpening = false;
  bool isClosing = false;
  engine::Ref<engine::Tween> panelTween;
  engine::Ref<engine::Tween> bgTween;

  bool hasAdjustedBG = false;              // the backdrop covers only the panel of the popup below, not the screen
  engine::Vector2 bgOriginalSizeDelta{0};  // size of the backdrop before it was adjusted
};
