#pragma once
#include <any>
#include <functional>
#include <string>
#include <string_view>
#include <vector>
#include "engine/core/Event.h"
#include "engine/core/Scene.h"
#include "game/race/session/GameEvents.h"

namespace KovraEngine {

class RollingStartIntro_Director;
class RollingStartIntro_RSRigManaged;

// Base of all intros that open a race: a countdown, a rolling start, a look at the track. The race runs when the intro is
// completed.
class RaceIntro : public engine::Component {
 public:
  engine::Event<> Completed;
  void Play();
  virtual void Reset() = 0;                       // stops and hides the intro; called before each Play and when the race ends
  virtual bool Validate() const { return true; }  // true if the intro can run now
  void EachFrame() override {
    const auto step = mUpdateLoop;  // copied, since the step may replace mUpdateLoop
    if (step) step();
  }
  void AtDestruction() override { Completed.RemoveAll(); }

 protected:
  virtual void OnPlay() = 0;
  virtual void OnCompleted() {}
  void Complete();
  using Message = HUD_EVENT_TYPE;
  static void Send(Message type, float value = 0, std::any eventObject = {});
  std::function<void()> mUpdateLoop;  // step of the current phase, called each frame
};

// Plays one of several intros.
class RaceIntroSelector : public RaceIntro {
 public:
  void Reset() override { Release(); }  // only stops listening to the selected intro, which continues
  void AtDestruction() override;

 protected:
  virtual engine::Ref<RaceIntro> Select() = 0;  // null completes the selector at once
  void OnPlay() override;

 private:
  void Release();  // stops listening to the active intro
  void OnIntroCompleted() {
    Release();
    Complete();
  }
  engine::Ref<RaceIntro> mActiveIntro;
};

// Plays a random intro that can run now. The choice doesn't affect random numbers drawn later.
class RaceIntroRandomSelector : public RaceIntroSelector {
 public:
  std::vector<engine::Ref<RaceIntro>> m_RaceIntros;
  void Declare(engine::Declaration& d) override;

 protected:
  engine::Ref<RaceIntro> Select() override;
};

// Chooses the intro for races that name none, and for tracks with their own rolling start.
class RaceIntroFallbackSelector : public RaceIntroSelector {
 public:
  // Returns the intro for tracks that begin with a rolling start of their own, or null for other tracks. Hands the timeline or the
  // camera rig of the first track piece to this intro.
  engine::Ref<RaceIntro> PrepareTrackIntro();
  engine::Ref<RollingStartIntro_Director> m_RollingStartIntroDirector;  // for tracks with a timeline
  engine::Ref<RollingStartIntro_RSRigManaged> m_RollingStartIntro;      // for tracks with a camera rig
  engine::Ref<RaceIntro> m_TakedownIntro;                               // for other takedown races
  engine::Ref<RaceIntro> m_DefaultIntro;                                // for all others
  void Declare(engine::Declaration& d) override;

 protected:
  engine::Ref<RaceIntro> Select() override;
};

// Plays several intros one after the other, and skips those that can't run.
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
  std::vector<engine::Ref<RaceIntro>> m_PlaybackQueue;  // set in the scene, or by Enqueue
};

// Maps the names that races use ("tacho", "rolling_random") to intros. Case-insensitive; the last entry with a name wins.
class RaceIntroSet : public engine::Component {
 public:
  struct IntroElement {
    std::string Key;
    engine::Ref<KovraEngine::RaceIntro> RaceIntro;
    void Declare(engine::Declaration& d);
  };
  engine::Ref<RaceIntro> Get(std::string_view key) const;  // null if not found
  void Declare(engine::Declaration& d) override;
  std::vector<IntroElement> m_Elements;

  // ---- not called by the game yet
  void ResetAll();
};

}  // namespace KovraEngine
