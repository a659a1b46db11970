#include "engine/animation/Sequence.h"
#include <algorithm>
#include <stdexcept>

namespace engine {

Ref<Sequence> Sequence::Create() {
  auto* sequence = new Sequence;
  sequence->ease = Ease::Linear;
  Run(sequence);
  return sequence;
}

void Sequence::AddItem(Item item) {
  const auto position = std::ranges::upper_bound(items, item.time, {}, &Item::time);
  items.insert(position, std::move(item));
}

Ref<Sequence> Sequence::Insert(float time, Ref<Tween> tween) {
  const float length = tween->Length();
  if (length == Infinity) throw std::invalid_argument("an endless tween can't be part of a sequence");
  if (tween->isSpeedBased && !tween->areEndsKnown)
    throw std::invalid_argument("a speed-based tween can't be part of a sequence, since its length isn't known yet");
  duration = std::max(duration, time + length);
  AddItem({.time = time, .tween = Detach(tween)});
  return this;
}

Ref<Sequence> Sequence::Append(Ref<Tween> tween) {
  lastAppended = duration;
  return Insert(duration, tween);
}

Ref<Sequence> Sequence::Join(Ref<Tween> tween) { return Insert(lastAppended, tween); }

Ref<Sequence> Sequence::AppendInterval(float seconds) {
  duration += seconds;
  return this;
}

Ref<Sequence> Sequence::InsertCallback(float time, Callback<> call) {
  duration = std::max(duration, time);
  AddItem({.time = time, .call = std::move(call)});
  return this;
}

void Sequence::Apply(float progress) {
  const float time = progress * duration;
  const float previousTime = std::exchange(lastTime, time);
  if (time >= previousTime) ApplyForwards(time);
  else ApplyBackwards(time);
}

void Sequence::ApplyForwards(float time) {
  for (size_t i = 0; i < items.size() && items[i].time <= time && !IsDestroyed(); ++i) {
    Item& item = items[i];
    if (item.tween) {
      SeekTween(item, time, innerCallbacks);
    } else if (!item.isPassed) {
      item.isPassed = true;
      if (innerCallbacks) InvokeCallback(item.call);
    }
  }
}

// Plays the sequence backwards, as every second loop of Yoyo does. The callbacks of the sequence are called again, but not those of
// its tweens.
void Sequence::ApplyBackwards(float time) {
  for (size_t i = items.size(); i-- > 0 && !IsDestroyed();) {
    Item& item = items[i];
    if (item.tween) {
      if (item.tween->hasStarted) SeekTween(item, time, /*withCallbacks=*/false);
    } else if (item.isPassed && item.time > time) {
      item.isPassed = false;
      if (innerCallbacks) InvokeCallback(item.call);
    }
  }
}

// Shows an item's tween as it is at a time of the sequence.
void Sequence::SeekTween(Item& item, float time, bool withCallbacks) {
  Tween& tween = *item.tween;
  if (tween.HasLostTarget()) return;
  const float tweenTime = time - item.time - tween.delay;  // s since the end of its delay
  // Skips a tween that stays before its start or after its end, so that it doesn't overwrite the value of another tween.
  const bool staysBeforeStart = tweenTime < 0 && (!tween.hasStarted || tween.position <= 0);
  const bool staysAtEnd = tween.isDone && tweenTime >= std::max(tween.position, 0.f);
  if (!staysBeforeStart && !staysAtEnd) tween.Seek(tweenTime, withCallbacks);
}

// Restores the start values in reverse order, since a later tween of the same value started where an earlier one ended.
void Sequence::BeginLoop() {
  for (size_t i = items.size(); i-- > 0;) {
    Item& item = items[i];
    item.isPassed = false;
    if (item.tween && item.tween->areEndsKnown) item.tween->Rewind();
  }
  lastTime = 0;
}

}  // namespace engine
