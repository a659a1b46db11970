/*
 * Plays rolling starts in which the base class doesn't move the camera: either a camera rig does
 * so during a scripted sequence, or a timeline does. Both finish indirectly. The rig variant
 * releases its sequence once the rig leads out; the timeline variant stops its director, whose
 * stopped event then completes the intro. Both measure time independently of slow motion and share
 * one time limit.
 */
#include "game/race/session/intros/TrackRollingStarts.h"
#include "core/Timers.h"
#include "engine/animation/Timeline.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "game/race/cameras/RSCameraRig.h"
#include "game/race/session/GameEngine.h"

using engine::Ref;

namespace KovraEngine {

REGISTER(RollingStartIntro_RSRigManaged);
REGISTER(RollingStartIntro_Director);

static constexpr float maxDuration = 10;  // s; ends the intro if a car is held up on its way

// ---- camera rig

void RollingStartIntro_RSRigManaged::OnPlay() {
  engine::LogInfo("rs rig play");
  RollingStartIntro_Base::OnPlay();
  if (_rig) _rig->Activate();
}

void RollingStartIntro_RSRigManaged::StartSequence() {
  RollingStartIntro_Base::StartSequence();
  SetUpBesidePlayer();
}

// Replaces the loop of the base class, since the rig moves the sequence's camera itself.
void RollingStartIntro_RSRigManaged::RollingStartLoop() {
  _introTimer += Timers::UIDT();
  // Without a rig the first call already releases the sequence.
  if (!_rig || _rig->LeadOut() || _introTimer > maxDuration)
    Sequence->waitFlag = SEQUENCE_WAIT_FLAG::NONE;  // lets the sequence end, which completes the intro
}

void RollingStartIntro_RSRigManaged::OnCompleted() {
  RollingStartIntro_Base::OnCompleted();
  if (_rig) _rig->object->Destroy();
}

// ---- timeline

void RollingStartIntro_Director::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(sequence);
  FIELD(initialCarSpeed);
  FIELD(m_EngineInitialState);
}

void RollingStartIntro_Director::OnPlay() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race) return;
  Send(Message::startCarAudio);
  race->SetScriptedSequence(sequence);
  race->SetEngineState(m_EngineInitialState);
  RollCars(initialCarSpeed);
  object->SetActive(true);
  if (!director) return;
  director->object->SetActive(true);
  // Subscribed before Play, so that no stop goes unnoticed. OnStopped unsubscribes again, since
  // the next start may bring another director.
  director->stopped.Add<&RollingStartIntro_Director::OnStopped>(this);
  introTime = 0;
  mUpdateLoop = [this] {
    introTime += Timers::UIDT();
    // Only stops the timeline. Completion follows from OnStopped, so a skip and the time limit end
    // the intro in the same way.
    if (IsRollingStartSkipped(introTime) || introTime > maxDuration) director->Stop();
  };
  director->Play();
}

void RollingStartIntro_Director::OnStopped() {
  director->stopped.Remove<&RollingStartIntro_Director::OnStopped>(this);
  Complete();
}

void RollingStartIntro_Director::OnCompleted() {
  if (Ref<GameEngine> race = GameEngine::InstanceOrDefault()) race->RemoveCurrentScriptedSequence();
  if (director) director->object->SetActive(false);
  object->SetActive(false);
  // From here on Validate returns false, until SetDirector supplies the next timeline.
  director = nullptr;
}

}  // namespace KovraEngine
