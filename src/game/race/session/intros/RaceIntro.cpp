/*
 * Plays intros and combines them: a selector plays one chosen intro, a sequence plays a queue, and
 * a set finds intros by name. They rely on one protocol: Play starts an intro, and Complete
 * reports its end through Completed. Selectors and sequences subscribe to that event before they
 * call Play, and unsubscribe when they let go of the intro. As both are intros themselves, they
 * can be nested.
 */
#include "game/race/session/intros/RaceIntro.h"
#include "core/ScopedRandomSeed.h"
#include "core/extensions/ArrayExtensions.h"
#include "engine/animation/Timeline.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cameras/RSCameraRig.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/intros/TrackRollingStarts.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackPiece.h"

using engine::Ref;

namespace KovraEngine {

REGISTER(RaceIntroRandomSelector);
REGISTER(RaceIntroFallbackSelector);
REGISTER(RaceIntroSequence);
REGISTER(RaceIntroSet);

void RaceIntro::Play() {
  OnPlay();
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->Camera()) race->Camera()->forceUpdate();  // updates the camera, so that the first frame already shows the intro
}

void RaceIntro::Send(Message type, float value, std::any object) {
  GameEngine::Instance()->SendHUDEvent({.eventType = type, .eventParam = value, .eventObject = std::move(object)});
}

// The order matters: a listener may start the next intro at once, so this one must have stopped
// updating and cleaned up before Completed is sent.
void RaceIntro::Complete() {
  mUpdateLoop = nullptr;
  OnCompleted();
  Completed();  // informs the listeners
}

// ---- selectors

void RaceIntroSelector::Release() {
  if (mActiveIntro) mActiveIntro->Completed.Remove<&RaceIntroSelector::OnIntroCompleted>(this);
  mActiveIntro = nullptr;
}

// The chosen intro may outlive the selector, and its event must not call a destroyed listener.
void RaceIntroSelector::AtDestruction() {
  RaceIntro::AtDestruction();
  Release();
}

void RaceIntroSelector::OnPlay() {
  // Drops the subscription from an earlier playback, so that a replay of the same intro doesn't
  // add a second one.
  Release();
  mActiveIntro = Select();
  // Nothing to play counts as completed, so a sequence that contains this selector moves on.
  if (!mActiveIntro) return Complete();
  // Keeps a reference for the calls below, even if mActiveIntro is cleared while the intro plays.
  Ref<RaceIntro> intro = mActiveIntro;
  intro->Completed.Add<&RaceIntroSelector::OnIntroCompleted>(this);
  intro->object->SetActive(true);
  intro->Play();
}

void RaceIntroRandomSelector::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_RaceIntros);
}
// Shuffles the intros with a seed from the clock, so that the choice doesn't affect random numbers drawn later.
static void ShuffleByTime(std::vector<Ref<RaceIntro>>& intros) {
  constexpr int seedsPerSecond = 500000;  // two frames never get the same seed
  // The product passes the 32-bit range after about 4295 s, hence the step through 64 bits. At
  // 5000 s, 2500000000 wraps to -1794967296, which still serves as a seed.
  const ScopedRandomSeed scopedSeed(int32_t(int64_t(engine::Clock::time * seedsPerSecond)));
  ArrayExtensions::Shuffle(intros);
}

// Returns the first intro in shuffled order that exists and validates. It shuffles a copy, so
// m_RaceIntros keeps its order.
Ref<RaceIntro> RaceIntroRandomSelector::Select() {
  std::vector<Ref<RaceIntro>> intros = m_RaceIntros;
  ShuffleByTime(intros);
  for (Ref<RaceIntro>& intro : intros)
    if (intro && intro->Validate()) return intro;
  return nullptr;
}

void RaceIntroFallbackSelector::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(m_RollingStartIntroDirector);
  OPTIONAL(m_RollingStartIntro);
  OPTIONAL(m_TakedownIntro);
  OPTIONAL(m_DefaultIntro);
}

// Prefers the first track piece's enabled timeline to its camera rig, and hands either one to the
// matching intro before that is played. A disabled timeline, or one without an intro to play it,
// leaves the choice to the rig.
Ref<RaceIntro> RaceIntroFallbackSelector::PrepareTrackIntro() {
  Ref<LevelController> level = GameEngine::Instance()->Level();
  const Ref<TrackPiece> firstPiece = level ? level->FirstPiece() : nullptr;
  if (!firstPiece) return nullptr;
  const bool hasTimeline = firstPiece->RSDirector && firstPiece->RSDirector->IsEnabled();
  if (hasTimeline && m_RollingStartIntroDirector) {
    m_RollingStartIntroDirector->SetDirector(firstPiece->RSDirector);
    return m_RollingStartIntroDirector;
  }
  if (firstPiece->RSCameraRig && m_RollingStartIntro) {
    m_RollingStartIntro->SetRig(firstPiece->RSCameraRig);
    return m_RollingStartIntro;
  }
  return nullptr;
}

// The track's own intro comes first, even in takedown races. A takedown race without
// m_TakedownIntro gets the default.
Ref<RaceIntro> RaceIntroFallbackSelector::Select() {
  if (Ref<RaceIntro> trackIntro = PrepareTrackIntro()) return trackIntro;
  const Ref<GameEngine> race = GameEngine::Instance();
  const bool isTakedownRace = race->IsTakedownMode() || race->IsEndlessTakedownMode();
  return isTakedownRace && m_TakedownIntro ? m_TakedownIntro : m_DefaultIntro;
}

// ---- sequence

void RaceIntroSequence::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_PlaybackQueue);
}

// Entries may be added during playback: PlayNext reads the queue's size anew and reaches them as
// long as it hasn't completed the sequence.
void RaceIntroSequence::Enqueue(Ref<RaceIntro> intro) {
  if (!intro) engine::LogError("Can't add a null entry to playback queue.");
  else if (intro.Get() == this) engine::LogError("Can't add a RaceIntroSequence as a child sequence of itself.");
  else m_PlaybackQueue.push_back(intro);
}

void RaceIntroSequence::Reset() {
  // Unsubscribes first, so that resetting the intros can't advance the queue.
  StopPlayback();
  mPlaybackQueueIndex = 0;
  for (Ref<RaceIntro>& intro : m_PlaybackQueue)
    if (intro) intro->Reset();
}

void RaceIntroSequence::StopPlayback() {
  if (mCurrentPlaybackIntro) mCurrentPlaybackIntro->Completed.Remove<&RaceIntroSequence::PlayNext>(this);
  mCurrentPlaybackIntro = nullptr;
}

// Also the listener for the end of each intro. With the queue (null, A, B), the first call skips
// null and plays A, the end of A plays B, and the end of B completes the sequence.
void RaceIntroSequence::PlayNext() {
  StopPlayback();
  while (mPlaybackQueueIndex < m_PlaybackQueue.size()) {
    Ref<RaceIntro> intro = m_PlaybackQueue[mPlaybackQueueIndex];
    // Advanced before Play, since an intro may complete inside Play and call PlayNext again, which
    // must then find the following entry.
    ++mPlaybackQueueIndex;
    if (!intro || !intro->Validate()) continue;
    mCurrentPlaybackIntro = intro;
    intro->Completed.Add<&RaceIntroSequence::PlayNext>(this);
    intro->object->SetActive(true);
    return intro->Play();
  }
  Complete();
}

// ---- set of named intros

void RaceIntroSet::IntroElement::Declare(engine::Declaration& d) {
  FIELD(Key);
  FIELD(RaceIntro);
}

void RaceIntroSet::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Elements);
}

// The last match wins even if its intro is null; an earlier entry with the same name is then not
// used.
Ref<RaceIntro> RaceIntroSet::Get(std::string_view key) const {
  for (size_t i = m_Elements.size(); i-- > 0;)  // backwards, since the last entry with a name wins
    if (engine::EqualIgnoringCase(m_Elements[i].Key, key)) return m_Elements[i].RaceIntro;
  return nullptr;
}

// Includes entries that Get can't return because a later one has the same name. An intro listed
// under two names is reset twice, so Reset must tolerate repetition.
void RaceIntroSet::ResetAll() {
  for (IntroElement& element : m_Elements)
    if (element.RaceIntro) element.RaceIntro->Reset();
}

}  // namespace KovraEngine
