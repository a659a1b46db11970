#pragma once
#include "engine/core/Event.h"
#include "engine/core/Scene.h"

// Something that plays in the world for a while: an explosion, a splash. Started and stopped are heard by whoever lent it.
class Effect : public engine::Component {
 public:
  engine::Event<engine::Ref<Effect>> Started, Stopped;
  float m_Lifetime = 2;  // s; 0: until it is stopped
  bool m_PlayOnEnable = true;

  void Play();  // from the beginning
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
  bool mStarted = false, mPlaying = false;
  float mAge = 0;
};
