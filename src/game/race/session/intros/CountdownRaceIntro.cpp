/*
 * Places the camera sequence and the numbers at the player's car, then advances a countdown
 * through mUpdateLoop until its last step completes the intro. Completion starts a routine that
 * hides the numbers once the race has run for a while. Sequence, animation and numbers can each be
 * left out; the countdown runs without them.
 */
#include "game/race/session/intros/CountdownRaceIntro.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref;

namespace KovraEngine {

REGISTER(CountdownRaceIntro);

void CountdownRaceIntro::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(m_Sequence);
  OPTIONAL(m_Animation);
  OPTIONAL(m_StartingNumbersParent);
}

// Also called at creation, so the numbers start hidden. Clearing the loop abandons a running
// countdown without sending Completed.
void CountdownRaceIntro::Reset() {
  mUpdateLoop = nullptr;
  if (m_StartingNumbersParent) m_StartingNumbersParent->SetActive(false);
  if (m_Animation) m_Animation->Stop();
}

void CountdownRaceIntro::OnPlay() {
  const engine::Transform& car = *GameEngine::PlayerCar()->object->Transform();
  if (m_Sequence) {
    // Moved before it is handed to the race, so that it starts from the car's pose.
    m_Sequence->object->Transform()->SetPositionAndRotation(car.Position(), car.Rotation());
    GameEngine::Instance()->SetScriptedSequence(m_Sequence, {.forceReset = true});
  }
  if (m_StartingNumbersParent) {
    m_StartingNumbersParent->Transform()->SetPositionAndRotation(car.Position(), car.Rotation());
    m_StartingNumbersParent->SetActive(true);
  }
  if (m_Animation) m_Animation->Play(car);
  countdown.Reset();
  mUpdateLoop = [this] { UpdateCountdown(); };
}

void CountdownRaceIntro::UpdateCountdown() {
  // Unscaled time keeps the countdown's pace independent of slow motion.
  const int step = countdown.Advance(GameEngine::Instance()->UnscaledDeltaTime());
  const Ref<engine::Animator> numbers =
      m_StartingNumbersParent ? m_StartingNumbersParent->Get<engine::Animator>(engine::Scope::Descendants) : nullptr;
  if (numbers && step > 0) numbers->SetInteger("Countdown", step);
  // Checked after the animator has received the step, so the numbers still get the last one.
  if (step == StartCountdown::GoStep) Complete();
}

engine::Routine CountdownRaceIntro::HideNumbers() {
  constexpr float visibleTime = 2.5f;  // s from the start of the race
  // Reset may hide the numbers earlier.
  while (m_StartingNumbersParent && m_StartingNumbersParent->IsSwitchedOn()) {
    // Hiding the numbers also makes the loop's condition false, which ends the routine.
    if (GameEngine::Instance()->TimeElapsed() > visibleTime) m_StartingNumbersParent->SetActive(false);
    else co_await engine::NextFrame();
  }
}

}  // namespace KovraEngine
