#pragma once
#include "engine/core/Event.h"
#include "engine/core/Scene.h"

// An effect that plays for a limited time, such as an explosion or a splash. Started and Stopped inform the manager that spawned
// it.
class Effect : public engine::Component {
 public:
  engine::Event<engine::Ref<Effect>> Started;
  engine::Event<engine::Ref<Effect>> Stopped;
  float m_Lifetime = 2;  // s; 0 plays until stopped
  bool m_PlayOnEnable = true;

  void Play();  // restarts the effect
  void Stop();
  bool IsPlaying() const { return mPlaying; }
  float Age() const { return mAge; }  // s

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void AtEnable() override;
  void AtDisable() override { Stop(); }
  void EachFrame() override;

 protected:
  virtual void OnStarted() {}
  virtual void OnStopped() {}

 private:
  bool mStarted = false;
  bool mPlaying = false;
  float mAge = 0;
};
