#pragma once
#include <optional>
#include <string>
#include "engine/animation/Tween.h"
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"
#include "game/data/cars/DCar.h"

class UserCarData;

// A car's performance index ("PI"), its maximum, and the car's type. The index counts up after an upgrade.
class PerformanceIndexInfo : public engine::RectPart {
 public:
  // ---- contents
  struct DisplayOptions {
    bool category = false;  // shows the car's type, too
    bool animated = false;  // counts from the previous index to the new one
    // ---- not set by the game yet: values that replace those of the car, for example for an opponent's car
    std::optional<int> pi;
    std::optional<int> maxPi;
  };
  void UpdateDisplay(const UserCarData& carData, const DisplayOptions& options);
  void UpdateDisplay(Row<DCar> car, int level, const DisplayOptions& options);  // level: from 0
  void SetShowMaxPI(bool to) { showMaxPI = to; }                                // takes effect with the next UpdateDisplay
  // UpdateDisplay shows every car as if the player owned it. Afterwards, SetUnownedStatus can grey it out and hide the mark of hero
  // cars; SetOwnedState restores the colours, but not the mark.
  void SetUnownedStatus();
  void SetOwnedState();

  // ---- animations
  void AnimatePI(int from, int to);  // counts; the object has to be active
  void KillAnimation();
  void FlashValue(float duration);  // s

  void AtCreation() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void LockPI();  // shows "???" until the next UpdateDisplay; the text stays grey
  const std::string& GetTierValue() const { return tierLabel->Text(); }
  const std::string& GetPIValue() const { return valueText->Text(); }
  std::string GetCategoryValue() const { return txtCategory ? txtCategory->Text() : ""; }

 private:
  // ---- contents
  void ShowPI(int value);
  void ShowCategory(Row<DCar> car);
  void Tint(engine::Color color);

  // ---- counting
  engine::Routine Count(int from, int to);
  void BeginPulse();
  void EndPulse();
  void ShowGain(int gain);

  // ---- set by the template
  engine::Ref<engine::Image> tierBackground;  // behind the index
  engine::Ref<engine::TextLabel> tierLabel;   // "PI"
  engine::Ref<engine::TextLabel> valueText;
  engine::Ref<engine::Graphic> valueFlash;  // lights up in FlashValue
  bool showMaxPI = false;                   // "120/300" instead of "120"
  // These are null if the template leaves them out.
  engine::Ref<engine::Image> flash;  // pulses while the index counts up
  engine::Ref<engine::Image> carTypeIcon;
  engine::Ref<engine::TextLabel> txtCategory;
  engine::Ref<engine::TextLabel> plusAmountText;  // by how much the index has risen, such as "+12"
  engine::Ref<engine::SceneObject> categoryContainer;
  engine::Ref<engine::SceneObject> heroContainer;

  int pi = 0;  // the value shown
  int maxPi = 0;
  std::optional<int> targetPi;  // the index at which the counting will end; none while it stands still
  engine::Ref<engine::RunningRoutine> countRoutine;
  engine::Vector2 gainPosition{0};  // position of plusAmountText when it isn't moving
};
