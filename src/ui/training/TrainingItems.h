#pragma once
#include "engine/animation/Animator.h"
#include "game/data/races/DRace.h"
#include "toolkit/framework/UIExtension.h"
#include "ui/dialogue/StoryCharacterImage.h"

namespace UI {

// A race of the training in their list: to come, next, or done.
class TrainingMissionItem : public ComponentCachedRectTransform {
 public:
  ENUM_IN_CLASS(ViewState, Locked, Unlocked, Completed)

  void Bind(Row<DRace> raceData);
  void SetState(ViewState state);  // at once
  void PlayCompleteAnimation();
  Row<DRace> RaceData() const { return mRaceData; }
  void Declare(engine::Declaration& d) override;

 private:
  void Set(ViewState state);
  Row<DRace> mRaceData;
  engine::Ref<engine::TextLabel> m_TitleText;
};

// The next race, with whoever sends the player there and the button that starts it.
class TrainingCurrentMissionItem : public ComponentCachedRectTransform {
 public:
  void Bind(Row<DRace> raceData, int raceIndex);  // none: there is no next one
  void PlayUnlockedAnimation();
  void OnPressed();
  Row<DRace> RaceData() const { return mRaceData; }
  int RaceIndex() const { return mRaceIndex; }
  engine::Ref<engine::RectTransform> FakeRaceButton() const { return fakeRaceButton; }  // at which the finger points
  void Declare(engine::Declaration& d) override;

 private:
  Row<DRace> mRaceData;
  int mRaceIndex = 0;
  engine::Ref<engine::TextLabel> title, objective;
  engine::Ref<StoryCharacterImage> character;
  engine::Ref<engine::RectTransform> fakeRaceButton;
};

}  // namespace UI
