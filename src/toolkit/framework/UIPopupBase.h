#pragma once
#include <any>
#include "engine/animation/Tween.h"
#include "engine/interface/Canvas.h"
#include "toolkit/framework/UIPopupType.h"

// Base of every popup. Its panel grows in and shrinks out, its backdrop covers the screen or the popup below it. It can't be
// closed in its first quarter of a second, nor when onCheckCanClose says no. The popup manager keeps and ends it.
class UIPopupBase : public engine::Component {
 public:
  using ClosedCallback = engine::Callback<engine::Ref<UIPopupBase>>;

  UIPopupType PopupType() const { return popupType; }
  engine::Ref<engine::RectTransform> RectTransform() const { return &engine::RectOf(*object); }
  engine::Ref<engine::RectTransform> Panel() const { return panel; }
  engine::Ref<engine::Canvas> Canvas() const { return canvas; }
  const ClosedCallback& OnClosedCallback() const { return onClosedCallback; }
  bool IsModal() const { return m_Modal; }  // a blocker behind its panel takes the touches
  void SetModal(bool to) { m_Modal = to; }
  bool IsOpening() const { return isOpening; }
  bool IsClosing() const { return isClosing; }
  bool AllowModalClickToClose() const { return allowModalClickToClose; }  // a tap beside it acts as the back key
  void SetAllowModalClickToClose(bool to) { allowModalClickToClose = to; }
  void EnableInput(bool to);
  void AdjustBackground();  // after its size has changed too

  std::function<bool(engine::Ref<UIPopupBase>)> onCheckCanClose;
  engine::Event<engine::Ref<UIPopupBase>> Destroyed;

  // Asked for by whoever knows only its type (UIPopupManager::Open): takes what it is to show, and calls OnInitialise.
  virtual void OpenWith(const std::any&, ClosedCallback closed) { OnInitialise(std::move(closed)); }
  virtual bool MakesRoom() const { return false; }  // goes when another one of its type comes
  virtual void AnimateIn();
  virtual void ClosePopup();
  virtual void AnimateOut();
  virtual void OnPopupOpened() {}
  virtual void OnPopupClosed();
  virtual void HandleBackButton() { ClosePopup(); }
  virtual bool TakesBackButton() const { return true; }  // false: it is for the screen below
  virtual void OnModalBackgroundClicked() {              // for a button on its own backdrop
    if (allowModalClickToClose) ClosePopup();
  }

  void AtCreation() override;
  void AtFirstFrame() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnInitialise(ClosedCallback closeCallback);                                      // every popup's own initialise calls it
  static std::nullptr_t CouldNotCreatePopup(const ClosedCallback&) { return nullptr; }  // the manager refused: nobody is called
  void StayOpen();                                                                      // it was closing, but has more to show

  engine::Ref<engine::RectTransform> panel;  // may be absent, as the backdrop
  engine::Ref<engine::Graphic> bg;
  bool autoFullscreenBg = true, m_Modal = true, allowModalClickToClose = true, animateInOnStart = true;
  engine::Ref<engine::CanvasGroup> canvasGroup;

 private:
  friend class UIPopupManager;
  UIPopupType popupType = UIPopupType::None;  // as the manager was asked for it
  void EndOpening();
  bool LetsTouchesThrough() const { return popupType == UIPopupType::Conversation; }
  void SetShielded(bool to);
  void AtPanelOpen() {
    OnPopupOpened();
    EnableInput(true);
  }

  ClosedCallback onClosedCallback;
  bool isOpening = false, isClosing = false;
  bool hasAdjustedBG = false;  // the backdrop lies on the panel of the popup below
  engine::Vector2 bgOriginalSizeDelta{0};
  bool isGone = false;  // the manager has closed it: that happens once
  engine::Ref<engine::Tween> panelTween, bgTween;
  engine::Ref<engine::Canvas> canvas;
  engine::Ref<engine::SceneObject> shield;
};
