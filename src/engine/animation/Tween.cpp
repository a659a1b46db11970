#include "engine/animation/Tween.h"
#include <stdexcept>
#include "engine/core/Event.h"
#include "engine/core/Frame.h"
#include "engine/core/Static.h"

namespace engine {

// Running tweens in the order of their creation; empty slots are removed between updates.
static Static<std::vector<Owned<Tween>>> running;

static const AtStartup registerTweens([] { stages[int(Stage::Tweens)] = [] { Tween::AdvanceAll(TweenUpdate::Frame); }; });

// Advances the tweens that follow the physics steps. Created by the first of them.
class TweenSteps : public Component {
 public:
  void EachStep() override { Tween::AdvanceAll(TweenUpdate::Step); }
};
static Static<Ref<TweenSteps>> tweenSteps;

void Tween::AdvanceAll(TweenUpdate type) {
  for (size_t i = 0, count = running.size(); i < count; ++i) {  // tweens created during this loop begin with the next update
    Tween* tween = running[i].get();
    if (!tween || tween->update != type) continue;
    const bool isInRealTime = tween->isUnscaled && type == TweenUpdate::Frame;  // physics steps follow the game time
    try {
      tween->Advance((isInRealTime ? Clock::realDelta : Clock::delta) * Clock::tweenScale);
    } catch (...) {
      ReportException(tween->target.Get());
      tween->Kill();
    }
  }

  if (type == TweenUpdate::Step) return;  // empty slots are only removed once per frame
  std::erase_if(running, [](auto& t) { return !t; });
  for (size_t i = 0; i < running.size(); ++i) running[i]->slot = i;
}

Ref<Tween> Tween::Run(Tween* tween) {
  tween->slot = running.size();
  running.emplace_back(tween);
  return tween;
}

Owned<Tween> Tween::Detach(Ref<Tween> tween) {
  if (tween->slot == notRunning) throw std::invalid_argument("the tween is part of a sequence already, or has ended");
  return std::move(running[std::exchange(tween->slot, notRunning)]);
}

// ---- time

void Tween::InvokeCallback(const Callback<>& call) {
  if (!call || call.IsOwnerDestroyed()) return;
  try {
    call();
  } catch (...) {
    ReportException(target.Get());
  }
}

void Tween::Advance(float delta) {
  if (HasLostTarget()) return Remove();
  if (!isPlaying || isDone) return;
  delta *= timeScale;
  if (delayElapsed < delay) {
    delayElapsed += delta;
    if (delayElapsed < delay) return;
    delta = delayElapsed - delay;
    delayElapsed = delay;
  }
  if (loops < 0) ShortenPosition();
  Seek(position + delta, /*withCallbacks=*/true);
  if (!IsDestroyed() && isDone && autoKill) Kill();
}

// Subtracts finished loops from the position once there are many. Otherwise, after six days, the position would be so large that
// adding the length of a frame no longer changes it.
void Tween::ShortenPosition() {
  constexpr int maxLoops = 1000;
  if (loop < maxLoops || duration <= 0) return;
  const int removedLoops = loop / 2 * 2;  // an even number, since Yoyo alternates
  position -= float(removedLoops) * duration;
  loop -= removedLoops;
}

void Tween::Start() {
  if (hasStarted) return;
  hasStarted = true;
  if (!areEndsKnown && !HasLostTarget()) ReadEnds();
  areEndsKnown = true;
}

void Tween::ApplyAt(float timeInLoop, int loop) {
  if (HasLostTarget()) return;  // a sequence continues without the tweens whose target is destroyed
  float progress = duration > 0 ? Clamp01(timeInLoop / duration) : 1;
  if (loopType == LoopType::Yoyo && loop % 2) progress = 1 - progress;
  Apply(curve.Keys().empty() ? Evaluate(ease, progress, overshoot) : curve.Evaluate(progress));
}

float Tween::TotalDuration() const { return loops < 0 ? Infinity : duration * float(loops); }
float Tween::Length() const { return delay + TotalDuration(); }

// Returns the number of the loop at a position; at the very end, that of the last loop.
int Tween::LoopAt(float to) const {
  if (to >= TotalDuration()) return loops - 1;
  return duration > 0 ? int(std::max(to, 0.f) / duration) : 0;
}

// Moves the tween to a position, in s since the end of the delay, and shows its value there. Loops that end on the way are finished
// one by one, since each of them calls onLoop and may change the start value of the next.
void Tween::Seek(float to, bool withCallbacks) {
  if (!hasStarted) {
    Start();
    if (withCallbacks) InvokeCallback(onStart);
  }
  const float total = TotalDuration();
  const bool isAtEnd = to >= total;
  const int newLoop = LoopAt(to);
  FinishLoops(newLoop, withCallbacks);
  if (IsDestroyed()) return;

  position = isAtEnd ? total : std::max(to, 0.f);
  const bool wasDone = std::exchange(isDone, isAtEnd);
  ApplyAt(isAtEnd ? duration : position - float(newLoop) * duration, newLoop);
  if (withCallbacks && !IsDestroyed()) InvokeCallback(onUpdate);

  const bool hasJustEnded = isAtEnd && !wasDone;
  if (hasJustEnded && withCallbacks && !IsDestroyed()) {
    InvokeCallback(onLoop);  // the last loop has ended; FinishLoops has called onLoop for the earlier ones
    if (!IsDestroyed()) InvokeCallback(onComplete);
  }
}

// Finishes all loops before newLoop. If the tween is already further, only sets the loop.
void Tween::FinishLoops(int newLoop, bool withCallbacks) {
  for (; loop < newLoop && !IsDestroyed(); ++loop) {
    ApplyAt(duration, loop);
    if (withCallbacks) InvokeCallback(onLoop);
    if (loopType == LoopType::Restart) BeginLoop();
  }
  if (!IsDestroyed()) loop = newLoop;
}

// ---- control

Ref<Tween> Tween::Play() {
  isPlaying = true;
  return this;
}

Ref<Tween> Tween::Pause() {
  isPlaying = false;
  return this;
}

void Tween::Rewind() {
  isPlaying = false;
  delayElapsed = 0;
  position = 0;
  loop = 0;
  isDone = false;
  hasStarted = false;
  if (areEndsKnown && !HasLostTarget()) {
    BeginLoop();
    ApplyStart();
  }
}

void Tween::Restart() {
  Rewind();
  Play();
}

void Tween::CompleteWithCallbacks() {
  if (loops < 0 || isDone) return;
  delayElapsed = delay;
  Seek(TotalDuration(), /*withCallbacks=*/true);
  if (!IsDestroyed() && autoKill) Kill();
}

void Tween::Complete() {
  SetInnerCallbacks(false);  // skips the callbacks within a sequence; OnComplete is still called
  CompleteWithCallbacks();
  SetInnerCallbacks(true);
}

void Tween::CompleteAndKill() {
  if (!IsDestroyed()) Complete();
  Kill();
}

void Tween::Kill() {
  if (IsDestroyed()) return;
  isPlaying = false;
  isDone = true;
  const Callback<> last = std::exchange(onKill, nullptr);  // killing the tween again in the callback is a no-op
  Remove();
  InvokeCallback(last);
}

// Destroys the tween. Its memory lasts until the frame ends, so functions that are running can still ask IsDestroyed().
void Tween::Remove() {
  if (slot != notRunning) running[std::exchange(slot, notRunning)] = nullptr;
}

float Tween::ElapsedFraction() const {
  if (duration <= 0) return isDone ? 1 : 0;
  if (loops >= 0) return position / TotalDuration();
  const float passedLoops = position / duration;
  return passedLoops - std::floor(passedLoops);
}

// Calls the action for each running tween that meets the condition. Tweens that the action creates aren't included.
template <class C, class A> static void ForEachRunning(C condition, A action) {
  for (size_t i = 0, count = running.size(); i < count; ++i)
    if (running[i] && condition(*running[i])) action(*running[i]);
}

void Tween::KillAll(Ref<Object> target) {
  if (target) ForEachRunning([&](const Tween& t) { return t.target == target; }, [](Tween& t) { t.Kill(); });
}

void Tween::KillAll(std::string_view id) {
  ForEachRunning([&](const Tween& t) { return t.id == id; }, [](Tween& t) { t.Kill(); });
}

void Tween::CompleteAndKillAll(Ref<Object> target) {
  if (target) ForEachRunning([&](const Tween& t) { return t.target == target; }, [](Tween& t) { t.CompleteAndKill(); });
}

void Tween::CompleteAndKillAll(std::string_view id) {
  ForEachRunning([&](const Tween& t) { return t.id == id; }, [](Tween& t) { t.CompleteAndKill(); });
}

bool Tween::IsTweening(Ref<Object> target) {
  return target &&
      std::any_of(running.begin(), running.end(), [&](auto& t) { return t && t->isPlaying && !t->isDone && t->target == target; });
}

Ref<Tween> Tween::Find(std::string_view id, Ref<Object> target) {
  for (auto& t : running)
    if (t && !t->isDone && t->id == id && t->target == target) return t.get();
  return nullptr;
}

// ---- settings

Ref<Tween> Tween::From() {
  ReadEnds();
  SwapStartAndEnd();
  areEndsKnown = true;
  ApplyStart();
  return this;
}

Ref<Tween> Tween::SetRelative() {
  isRelative = true;
  return this;
}

Ref<Tween> Tween::SetSpeedBased() {
  isSpeedBased = true;
  return this;
}

Ref<Tween> Tween::SetEase(Ease to, float newOvershoot) {
  ease = to;
  overshoot = newOvershoot;
  curve = Curve();
  return this;
}

Ref<Tween> Tween::SetEase(const Curve& to) {
  curve = to;
  return this;
}

Ref<Tween> Tween::SetDelay(float seconds) {
  delay = seconds;
  return this;
}

Ref<Tween> Tween::SetLoops(int count, LoopType type) {
  loops = count ? count : 1;
  loopType = type;
  return this;
}

Ref<Tween> Tween::SetUnscaled(bool to) {
  isUnscaled = to;
  return this;
}

Ref<Tween> Tween::SetUpdate(TweenUpdate to) {
  if (to == TweenUpdate::Step && !tweenSteps) {
    tweenSteps = SceneObject::Create("TweenSteps")->Add<TweenSteps>();
    tweenSteps->object->KeepAcrossScenes();  // the objects that its tweens move may be kept, too
  }
  update = to;
  return this;
}

Ref<Tween> Tween::SetTimeScale(float to) {
  timeScale = to;
  return this;
}

Ref<Tween> Tween::SetAutoKill(bool to) {
  autoKill = to;
  return this;
}

Ref<Tween> Tween::SetId(std::string to) {
  id = std::move(to);
  return this;
}

Ref<Tween> Tween::SetTarget(Ref<Object> to) {
  target = to;
  hasTarget = bool(to);
  return this;
}

Ref<Tween> Tween::OnStart(Callback<> call) {
  onStart = std::move(call);
  return this;
}

Ref<Tween> Tween::OnUpdate(Callback<> call) {
  onUpdate = std::move(call);
  return this;
}

Ref<Tween> Tween::OnLoop(Callback<> call) {
  onLoop = std::move(call);
  return this;
}

Ref<Tween> Tween::OnComplete(Callback<> call) {
  onComplete = std::move(call);
  return this;
}

Ref<Tween> Tween::OnKill(Callback<> call) {
  onKill = std::move(call);
  return this;
}

}  // namespace engine
