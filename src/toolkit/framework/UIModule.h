#pragma once
#include "engine/core/Event.h"
#include "engine/interface/Canvas.h"
#include "toolkit/framework/Transition.h"

class UIModuleGroup;

// A panel of a screen. It is shown and hidden at once or with a fade, and sends events when it opens and closes.
class UIModule : public engine::Component {
 public:
  static constexpr float TransitionSpeed = 10;  // alpha per second of interface time

  // Sent by every open and close, even if nothing changes.
  engine::Event<> onOpened;
  engine::Event<> onClosed;
  virtual void SetVisible(bool visible, Transition transition);
  virtual void HandleNextButton() {}  // see UIScreenBase

  bool IsVisible() const { return object->IsActive(); }
  bool IsTransitioning() const { return transitioning; }
  bool IsOpening() const { return transitioning && opening; }
  bool IsClosing() const { return transitioning && !opening; }
  bool IsVisibleAndNotTransitioning() const { return IsVisible() && !transitioning; }
  bool IsOpen() const { return isOpen; }
  engine::Ref<engine::RectTransform> RectTransform() const { return &engine::RectOf(*object); }
  engine::Ref<engine::CanvasGroup> CanvasGroup() const { return object->Get<engine::CanvasGroup>(); }

  void AtCreation() override;
  void AtDestruction() override;
  void EachFrame() override;  // the fade
  void Declare(engine::Declaration& d) override;

 protected:
  void Open();
  void Close();
  virtual void OnOpen() { isActive = true; }
  virtual void OnClose() { isActive = false; }
  bool isActive = false;  // between OnOpen and OnClose

 private:
  friend class UIModuleGroup;
  void SetGroupAlpha();
  engine::Ref<UIModuleGroup> moduleGroup;
  bool m_UseSubCanvas = true;  // a canvas of its own
  bool isOpen = false;
  bool transitioning = false;  // it fades in or out
  bool opening = true;         // direction of the last change
  float alpha = 1;             // may exceed 0 or 1 by one frame's step
};
