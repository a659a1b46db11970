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
  void AdjustBackground();  // has to be called after changes of size, too

  std::function<bool(engine::Ref<UIPopupBase>)> onCheckCanClose;
  engine::Event<engine::Ref<UIPopupBase>> Destroyed;

  // Called by UIPopupManager::Open, whose callers know the popup's type only. Takes what the popup has to show, and calls
  // OnInitialise.
  virtual void OpenWith(const std::any&, ClosedCallback closed) { OnInitialise(std::move(closed)); }
  virtual bool IsReplaceable() const { return false; }  // true: closes when another popup of its type opens
  virtual void AnimateIn();
  virtual void ClosePopup();
  virtual void AnimateOut();
  virtual void OnPopupOpened() {}
  virtual void OnPopupClosed();
  virtual void HandleBackButton() { ClosePopup(); }
  virtual bool TakesBackButton() const { return true; }  // false leaves the key to the screen below
  virtual void OnModalBackgroundClicked() {              // handler for a button on the popup's own backdrop
    if (allowModalClickToClose) ClosePopup();
  }

  void AtCreation() override;
  void AtFirstFrame() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnInitialise(ClosedCallback closeCallback);  // has to be called by the initialisation of every subclass
  // For popups that the manager has refused to create. The callback isn't called.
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

  void EndOpening();
  bool LetsTouchesThrough() const { return popupType == UIPopupType::Conversation; }
  void SetShielded(bool to);  // blocks all buttons of the popup
  void AtPanelOpen() {
    OnPopupOpened();
    EnableInput(true);
  }

  // ---- set by the manager
  UIPopupType popupType = UIPopupType::None;  // the type requested from it
  bool isRemoved = false;                     // it has closed the popup, which must happen only once

  ClosedCallback onClosedCallback;
  engine::Ref<engine::Canvas> canvas;
  engine::Ref<engine::SceneObject> shield;  // invisible, over all buttons while they are blocked

  bool isOpening = false;
  bool isClosing = false;
  engine::Ref<engine::Tween> panelTween;
  engine::Ref<engine::Tween> bgTween;

  bool hasAdjustedBG = false;              // the backdrop covers the panel of the popup below
  engine::Vector2 bgOriginalSizeDelta{0};  // for a backdrop that doesn't cover the whole screen, once no popup is below
};
