#pragma once
#include <utility>
#include <vector>
#include "engine/animation/Tween.h"

namespace engine {

// Tweens, pauses and callbacks on a common timeline. The sequence owns and advances the tweens that are added to it.
//   Ref<Sequence> show = Sequence::Create();
//   show->Append(Tween::Fade(title, 1, .2f))->Join(Tween::Scale(title, 1, .2f));
//   show->AppendCallback(To<&Popup::OnShown>(this));
class Sequence final : public Tween {
 public:
  static Ref<Sequence> Create();
  Ref<Sequence> Append(Ref<Tween> tween);  // adds a tween that starts when all others have ended
  Ref<Sequence> Join(Ref<Tween> tween);    // together with the tween appended last
  Ref<Sequence> Insert(float time, Ref<Tween> tween);
  Ref<Sequence> AppendInterval(float seconds);
  Ref<Sequence> AppendCallback(Callback<> call) { return InsertCallback(duration, std::move(call)); }
  Ref<Sequence> InsertCallback(float time, Callback<> call);

 private:
  // Either a tween or a callback.
  struct Item {
    float time;  // s; where it starts on the sequence's timeline
    Owned<Tween> tween;
    Callback<> call;
    bool isPassed = false;  // the sequence has reached the callback's time
  };
  Sequence() : Tween(0) {}
  void AddItem(Item item);
  void Apply(float progress) override;
  void ApplyForwards(float time);
  void ApplyBackwards(float time);
  static void SeekTween(Item& item, float time, bool withCallbacks);
  void BeginLoop() override;
  // Sequences restore their start values in BeginLoop. Applying the time 0 would already call the callbacks at the beginning.
  void ApplyStart() override {}
  void SetInnerCallbacks(bool to) override { innerCallbacks = to; }

  std::vector<Item> items;     // sorted by time
  float lastTime = 0;          // s; the time applied last
  float lastAppended = 0;      // s; start of the tween appended last
  bool innerCallbacks = true;  // calls the callbacks on its timeline
};

}  // namespace engine
