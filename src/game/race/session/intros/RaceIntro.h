#pragma once
#include "engine/core/Event.h"
#include "engine/core/Scene.h"
#include "game/race/session/GameEvents.h"

namespace KovraEngine {

class RollingStartIntro_Director;
class RollingStartIntro_RSRigManaged;

// What opens a race: a countdown, a rolling start, a look at the track. When it is done, the race runs.
class RaceIntro : public engine::Component {
 public:
  engine::Event<> Completed;
  void Play();
  virtual void Reset() = 0;                       // idle again, nothing of it to be seen
  virtual bool Validate() const { return true; }  // it can run now
  void EachFrame() override {                     // a copy: the step may choose the next one
    if (auto step = mUpdateLoop) step();
  }
  void AtDestruction() override { Completed.RemoveAll(); }

 protected:
  virtual void OnPlay() = 0;
  virtual void OnCompleted() {}
  void Complete();
  using Message = HUD_EVENT_TYPE;
  static void Send(Message type, float value = 0, std::any with = {});
  std::function<void()> mUpdateLoop;  // the step of its phase, each frame
};

// Plays one of several.
class RaceIntroSelector : public RaceIntro {
 public:
  void Reset() override { Release(); }
  void AtDestruction() override;

 protected:
  virtual engine::Ref<RaceIntro> Select() = 0;  // none: it is over at once
  void OnPlay() override;

 private:
  void Release();
  void OnIntroCompleted() {
    Release();
    Complete();
  }
  engine::Ref<RaceIntro> mActiveIntro;
};

// Any that can run, another one each time. It leaves the game's generator as it was.
class RaceIntroRandomSelector : public RaceIntroSelector {
 public:
  std::vector<engine::Ref<RaceIntro>> m_RaceIntros;
  void Declare(engine::Declaration& d) override;

 protected:
  engine::Ref<RaceIntro> Select() override;
};

// For races that name none, and for tracks that bring a rolling start of their own.
class RaceIntroFallbackSelector : public RaceIntroSelector {
 public:
  engine::Ref<RaceIntro> OfTrack();  // what the first track piece brings, ready to play; none
  engine::Ref<RollingStartIntro_Director> m_RollingStartIntroDirector;
  engine::Ref<RollingStartIntro_RSRigManaged> m_RollingStartIntro;
  engine::Ref<RaceIntro> m_TakedownIntro, m_DefaultIntro;
  void Declare(engine::Declaration& d) override;

 protected:
  engine::Ref<RaceIntro> Select() override;
};

// Plays several in turn; those that can't run are left out.
class RaceIntroSequence : public RaceIntro {
 public:
  void Enqueue(engine::Ref<RaceIntro> intro);
  void Clear() { m_PlaybackQueue.clear(); }
  int Count() const { return int(m_PlaybackQueue.size()); }
  void Reset() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnPlay() override {
    StopPlayback();
    PlayNext();
  }

 private:
  void PlayNext();
  void StopPlayback();
  size_t mPlaybackQueueIndex = 0;
  engine::Ref<RaceIntro> mCurrentPlaybackIntro;
  std::vector<engine::Ref<RaceIntro>> m_PlaybackQueue;
};

// Intros by the names that races give: "tacho", "rolling_random". Letter case doesn't matter; the last one of a name wins.
class RaceIntroSet : public engine::Component {
 public:
  struct IntroElement {
    std::string Key;
    engine::Ref<KovraEngine::RaceIntro> RaceIntro;
    void Declare(engine::Declaration& d);
  };
  engine::Ref<RaceIntro> Get(std::string_view key) const;  // none
  void ResetAll();
  void Declare(engine::Declaration& d) override;
  std::vector<IntroElement> m_Elements;
};

}  // namespace KovraEngine
