#include "game/race/session/intros/OpponentRevealRaceIntro.h"
#include "core/Timers.h"
#include "engine/animation/Timeline.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/OpponentRevealCarProxy.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::Transform, engine::Vector3;

namespace KovraEngine {

REGISTER(OpponentRevealRaceIntro);

void OpponentRevealRaceIntro::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Director);
  FIELD(m_Root);
  FIELD(m_AnimatedCarProxy);
}

void OpponentRevealRaceIntro::StopRoutines() {
  for (const Ref<engine::RunningRoutine>& routine : {rollInRoutine, playbackRoutine})
    if (routine) routine->Stop();
}

void OpponentRevealRaceIntro::Reset() {
  m_Root->SetActive(false);
  StopRoutines();
}

std::vector<Ref<DriftCar>> OpponentRevealRaceIntro::PlayersRow() const {
  constexpr float maxDistance = 1;  // m
  const float rowZ = GameEngine::PlayerCar()->object->Transform()->Position().z;
  std::vector<Ref<DriftCar>> cars;
  for (Ref<DriftCar> car : GameEngine::Instance()->CarManager()->GetAllCarsNonAlloc())
    if (car && std::abs(car->object->Transform()->Position().z - rowZ) < maxDistance) cars.push_back(car);
  return cars;
}

void OpponentRevealRaceIntro::OnPlay() {
  SetEnabled(true);
  mCanSkip = false;
  mFramedCars = PlayersRow();
  const bool hasHeadStarts = std::ranges::any_of(GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc(),
      [](const Ref<DriftCar>& rival) { return rival && rival->HeadStartProgress > 0; });
  if (mFramedCars.size() < 2 || hasHeadStarts) return Complete();  // this intro shows only cars that start side by side
  Vector3 sum(0);
  for (auto& car : mFramedCars) sum += car->object->Transform()->Position();
  m_Root->Transform()->SetPosition(sum / float(mFramedCars.size()));
  m_Root->SetActive(true);
  AddProxies();  // adds proxies also for the cars in other rows, which roll in last
  playbackRoutine = StartRoutine(Playback());
}

void OpponentRevealRaceIntro::AddProxies() {
  for (Proxy& old : mAnimatedCars)
    if (old) old->object->Destroy();  // left over from the last race
  mAnimatedCars.clear();
  for (Ref<DriftCar> car : GameEngine::Instance()->CarManager()->GetAllCarsNonAlloc()) {
    if (!car) continue;
    Proxy proxy = m_AnimatedCarProxy->object->Copy(m_Root)->Get<Cinematics::OpponentReveal::OpponentRevealCarProxy>(
        engine::Scope::Self, engine::Inactive::Include);
    const Transform& transform = *car->object->Transform();
    proxy->object->Transform()->SetPositionAndRotation(transform.Position(), transform.Rotation());
    proxy->object->SetActive(true);
    proxy->Bind(car);
    mAnimatedCars.push_back(proxy);
  }
}

engine::Routine OpponentRevealRaceIntro::Playback() {
  m_Director->Play();
  rollInRoutine = StartRoutine(RollIn());
  // At its end, the timeline may hold its last frame: it then keeps playing, at a time just below its duration.
  constexpr float margin = .001f;  // s
  const float end = m_Director->Duration() - margin;
  while (m_Director->IsPlaying() && m_Director->Time() < end) co_await engine::NextFrame();
  Complete();
}

// Lets the cars roll in one after the other: first the player's row, beginning with the car nearest to the camera.
engine::Routine OpponentRevealRaceIntro::RollIn() {
  constexpr float interval = .5f;  // s
  co_await engine::EndOfFrame();   // by then, the timeline has placed the camera
  AllowSkipping();
  const Vector3 cameraPosition = GameEngine::Instance()->Camera()->Camera()->object->Transform()->Position();
  const auto rollInOrder = [&](const Proxy& proxy) {
    const Vector3 offset = proxy->Car()->object->Transform()->Position() - cameraPosition;
    const bool isFramed = std::ranges::find(mFramedCars, proxy->Car()) != mFramedCars.end();
    return std::pair(/*isOtherRow=*/!isFramed, offset.x * offset.x + offset.z * offset.z);
  };
  std::ranges::stable_sort(mAnimatedCars, {}, rollInOrder);
  for (size_t i = 0; i < mAnimatedCars.size(); ++i) {
    mAnimatedCars[i]->TriggerRollIn();
    co_await engine::Seconds(interval);
  }
}

// ---- skipping

void OpponentRevealRaceIntro::AllowSkipping() {
  constexpr float ignoredTime = 1;  // time in s in which taps are ignored, since they may still be meant for the menu
  mCanSkip = true;
  mSkipTimeout = ignoredTime;
}

void OpponentRevealRaceIntro::EachFrame() {
  RaceIntro::EachFrame();
  if (!mCanSkip) return;
  mSkipTimeout -= Timers::GameDT();
  const bool isTouched = !engine::Input::Touches().empty();  // a finger that already rests on the screen counts, too
  if (mSkipTimeout <= 0 && (engine::Input::IsAnyPressed() || isTouched)) Complete();
}

void OpponentRevealRaceIntro::OnCompleted() {
  mCanSkip = false;
  StopRoutines();
  m_Director->Stop();
  for (Proxy& proxy : mAnimatedCars)
    if (proxy) proxy->Unbind();
  m_Root->SetActive(false);
  SetEnabled(false);
}

}  // namespace KovraEngine
