#pragma once
#include <string>
#include <vector>
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"
#include "game/data/races/DTakedown.h"
#include "game/race/takedowns/TakedownScores.h"

// A row of a race's earnings: description, value and cash. It slides in from the side, under a lens flare.
class EarningRow : public engine::RectPart {
 public:
  void Init(const std::string& bonusLabel, const std::string& bonusValue, int cash);
  void ShowLimit(const std::string& limit);  // adds the maximum that earns cash, such as "30s (max. 20s)"
  void SetCashTotal(int cash);
  static std::string GetTranslationForValue(const std::string& text);  // translates the unit of a statistic, such as in "2.0s"

  void Animate(float extraDelay, engine::Callback<> onStart);  // extraDelay: s of real time before the row slides in
  void EndAnimation();                                         // skips to the end
  void AtDestruction() override { KillTweens(); }
  void Declare(engine::Declaration& d) override;

 protected:
  void ShowCash(int cash, bool canEarnCash = true);  // canEarnCash false: shows "Cap reached" instead
  engine::Ref<engine::TextLabel> label;
  engine::Ref<engine::TextLabel> value;
  engine::Ref<engine::TextLabel> cashBonus;
  engine::Ref<engine::Image> iconCash;
  engine::Ref<engine::Image> lensFlare;

 private:
  void OnAnimationStarted();
  void KillTweens();
  engine::Ref<engine::RectTransform> row;  // the part that slides
  engine::Ref<engine::CanvasGroup> canvasGroup;
  std::vector<engine::Ref<engine::Tween>> slideTweens;
  engine::Callback<> onStart;
};

// The cash for a checkpoint of an endless race.
class EarningRowDistance : public EarningRow {
 public:
  // Replaces the function of the base class. heading: "Checkpoints"; number: "03"
  void Init(const std::string& heading, const std::string& number, int cash, bool canEarnCash);
};

// Points and cash for all takedowns of one style, or for combos.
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

// The heading above the takedowns of one target type.
class EarningRowTakedownTargetType : public EarningRow {
 public:
  void Init(TakedownTargetType type);
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::RawImage> targetTypeIcon;
};
