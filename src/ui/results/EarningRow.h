#pragma once
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"
#include "game/data/races/DTakedown.h"
#include "game/race/takedowns/TakedownScores.h"

// A line of what a race has earned: for what, how much of it, and the cash. It sweeps in from the side under a light.
class EarningRow : public engine::RectPart {
 public:
  void Init(const std::string& bonusLabel, const std::string& bonusValue, float cash);
  void SetCashTotal(int cash);
  static std::string GetTranslationForValue(const std::string& bonusValue);  // "2.0s" with the unit in the player's language

  void Animate(float extraDelay, engine::Callback<> onStart, engine::Callback<> endCallback);  // s of real time
  void EndAnimation();                                                                         // at once
  void AtDestruction() override { Stop(); }
  void Declare(engine::Declaration& d) override;

 protected:
  void ShowCash(bool canEarnCash, int cash);  // else that the cap is reached
  engine::Ref<engine::TextLabel> label, value, cashBonus;
  engine::Ref<engine::Image> iconCash, lensFlare;

 private:
  void AtStart();
  void Stop() {
    for (auto& tween : sweep) engine::Kill(std::exchange(tween, nullptr));
  }
  engine::Ref<engine::RectTransform> row;  // the part that slides
  engine::Ref<engine::CanvasGroup> canvasGroup;
  std::array<engine::Ref<engine::Tween>, 3> sweep;
  engine::Callback<> onStart;
};

// A checkpoint of an endless run.
class EarningRowDistance : public EarningRow {
 public:
  void Init(const std::string& checkpoint, const std::string& number, float cash, bool canEarnCash);
};

// All takedowns of one style, or the points of combos.
class EarningRowTakedown : public EarningRow {
 public:
  void InitTakedown(Row<DTakedown> style, const TakedownScores::ScoreData& scores, bool canEarnCash);
  void InitTakedownCombo(int stylePoints, int cash);
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void ShowStyle(const std::string& name);
  engine::Ref<engine::TextLabel> takedownStylePointsLabel;
  engine::Ref<engine::RawImage> takedownTypeIcon;
};

// Heads the takedowns of one kind of target.
class EarningRowTakedownTargetType : public EarningRow {
 public:
  void Init(TakedownTargetType type);
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::RawImage> targetTypeIcon;
};
