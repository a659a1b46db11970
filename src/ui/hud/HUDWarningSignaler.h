#pragma once
#include <vector>
#include "engine/animation/Animator.h"
#include "engine/core/Event.h"

namespace UI {

// A flag that a HUD widget sets while it warns. In response, the widget's segment of the header lights up, and so does the border
// of the screen (HUDWarningBorderOverlay).
class HUDWarningSignaler : public engine::Component {
 public:
  // Raised only if the state changes
  engine::Event<> WarningStarted;
  engine::Event<> WarningStopped;
  void SetSignalling(bool value);
  void StartSignalling() { SetSignalling(true); }
  void StopSignalling() { SetSignalling(false); }
  bool IsSignalling() const { return mSignaled; }

 private:
  bool mSignaled = false;
};

// The screen's warning border. It pulses from the moment any signaler starts until any signaler stops, even if others still warn.
class HUDWarningBorderOverlay : public engine::Component {
 public:
  void PulseIndefinitely() { SetPulse(true); }
  void CancelPulse() { SetPulse(false); }
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void PulseOnce();

 private:
  void SetPulse(bool to);
  engine::Ref<engine::Animator> mAnimator;
  std::vector<engine::Ref<HUDWarningSignaler>> m_WarningSignalers;
};

}  // namespace UI
