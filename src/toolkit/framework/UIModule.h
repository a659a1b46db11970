#pragma once
#include "engine/core/Event.h"
#include "engine/interface/Canvas.h"
#include "toolkit/framework/Transition.h"

class UIModuleGroup;

// A panel of a screen. It is shown and hidden at once or with a fade, and sends events when it opens and closes.
class UIModule : public engine::Component {
 public:
  static constexpr float TransitionSpeed = 10;  // speed of fades: change of opacity per second of interface time

  // Sent at each call of SetVisible, even if nothing changes; when fading out, at the end. Exception: fading out a module that is
  // switched off does nothing. A module also closes at its destruction.
  engine::Event<> onOpened;
  engine::Event<> onClosed;
  virtual void SetVisible(bool visible, Transition transition);
  virtual void HandleNextButton() {}  // called when the player wants to continue

  bool IsVisible() const { return object->IsActive(); }  // also true for a module that its template shows from the start
  bool IsOpen() const { return isOpen; }                 // true from onOpened until onClosed
  bool IsTransitioning() const { return fade != Fade::None; }
  bool IsOpening() const { return fade == Fade::In; }
  bool IsClosing() const { return fade == Fade::Out; }
  bool IsVisibleAndNotTransitioning() const { return IsVisible() && !IsTransitioning(); }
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
  bool isActive = false;  // for subclasses: like IsOpen, but still true when OnClose begins

 private:
  friend class UIModuleGroup;
  enum class Fade { None, In, Out };
  void ShowAtOnce();
  void HideAtOnce();
  void FadeIn();
  void FadeOut();
  void SetGroupAlpha();
  engine::Ref<UIModuleGroup> moduleGroup;
  bool m_UseSubCanvas = true;  // adds a canvas to the module
  bool isOpen = false;
  Fade fade = Fade::None;
  float alpha = 1;  // may exceed 0 or 1 by one frame's step; 1 at first, so a module doesn't fade in before it was hidden
};
