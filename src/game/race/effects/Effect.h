#pragma once
#include "engine/core/Event.h"
#include "engine/core/Scene.h"

// An effect that plays for a limited time, such as an explosion or a splash.
class Effect : public engine::Component {
 public:
  engine::Event<engine::Ref<Effect>> Stopped;  // also sent when the lifetime is over
  float m_Lifetime = 2;                        // s; 0 plays until stopped
  bool m_PlayOnEnable = true;                  // false for effects that EffectsManager reuses: it starts them itself

  void Play();  // restarts the effect
  void Stop();
  bool IsPlaying() const { return mPlaying; }
  float Age() const { return mAge; }  // s

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void AtEnable() override;
  void AtDisable() override { Stop(); }
  void EachFrame() override;

  // ---- not called by the game yet
  engine::Event<engine::Ref<Effect>> Started;

 protected:
  virtual void OnStarted() {}
  virtual void OnStopped() {}

 private:
  bool mStarted = false;  // true from the first frame on; before it, other components may not be ready
  bool mPlaying = false;
  float mAge = 0;
};
