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
  void EnableInput(bool to);
  void AdjustBackground();  // fits the backdrop to the popup; subclasses call it again after changing the panel's size

  std::function<bool(engine::Ref<UIPopupBase>)> onCheckCanClose;  // returns false to keep the popup open
  engine::Event<engine::Ref<UIPopupBase>> Destroyed;

  // Called by UIPopupManager::Open, whose callers know the popup's type only. Takes what the popup has to show, and calls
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
  void OnInitialise(ClosedCallback closeCallback);  // begins a popup; every subclass has to call it once it knows what to show
  // Functions that show a popup return this null if the manager has refused to create it. The callback isn't called.
  static std::nullptr_t CouldNotCreatePopup(const ClosedCallback&) { return nullptr; }
  void StayOpen();  // reopens a popup that was closing, since it has more to show

  // ---- set by templates
  engine::Ref<engine::RectTransform> panel;  // optional
  engine::Ref<engine::Graphic> bg;           // the backdrop; optional
  bool autoFullscreenBg = true;              // the backdrop covers the whole screen
  bool m_Modal = true;
  bool allowModalClickToClose = true;
  bool animateInOnStart = true;  // the popup appears with AnimateIn

  engine::Ref<engine::CanvasGroup> canvasGroup;

 private:
  friend class UIPopupManager;

  virtual bool LetsTouchesThrough() const { return false; }  // true: touches reach it even while it opens and closes
  void SetShielded(bool to);                                 // blocks all buttons of the popup
  void EndOpening();                                         // the popup can be closed from now on
  void AtPanelOpen() {                                       // the panel's animation has ended
    OnPopupOpened();
    EnableInput(true);
  }
  void CoverPopupBelow(UIPopupBase& below);
  void CoverScreen();

  // ---- set by the manager
  UIPopupType popupType = UIPopupType::None;  // the type requested from it
  bool isRemoved = false;                     // the manager has already removed the popup, which must happen only once
  bool startsAtBottom = false;                // SetPopupAsFirst was called before the popup was activated

  ClosedCallback onClosedCallback;
  engine::Ref<engine::Canvas> canvas;
  engine::Ref<engine::SceneObject> shield;  // invisible, over all buttons while they are blocked

  bool isOpening = false;
  bool isClosing = false;
  engine::Ref<engine::Tween> panelTween;
  engine::Ref<engine::Tween> bgTween;

  bool hasAdjustedBG = false;              // the backdrop covers the panel of the popup below
  engine::Vector2 bgOriginalSizeDelta{0};  // size of the backdrop before it was adjusted to a popup below
};
