#pragma once
#include "engine/animation/Animator.h"
#include "engine/core/EnumNames.h"
#include "game/data/races/DRace.h"
#include "toolkit/framework/ComponentCachedRectTransform.h"
#include "ui/dialogue/StoryCharacterImage.h"

namespace UI {

// A race in the list of the training.
class TrainingMissionItem : public ComponentCachedRectTransform {
 public:
  ENUM_IN_CLASS(ViewState, Locked, Unlocked, Completed)  // Unlocked: the next race

  void Bind(Row<DRace> raceData);  // call SetState() afterwards
  void SetState(ViewState state);  // without animation
  void PlayCompleteAnimation();    // animates the change from Unlocked to Completed
  Row<DRace> RaceData() const { return mRaceData; }
  void Declare(engine::Declaration& d) override;

 private:
  void SetAnimatorConditions(ViewState state);  // the conditions on which the animator changes to this state

  Row<DRace> mRaceData;
  engine::Ref<engine::TextLabel> m_TitleText;
};

// The card of the next race, with the character who assigns it and the button to start it.
class TrainingCurrentMissionItem : public ComponentCachedRectTransform {
 public:
  void Bind(Row<DRace> raceData, int raceIndex);     // raceIndex: position in the list, from 0
  void PlayUnlockedAnimation();                      // for a race that has just been unlocked
  void OnPressed();                                  // starts the race
  Row<DRace> RaceData() const { return mRaceData; }  // null after the last race
  int RaceIndex() const { return mRaceIndex; }
  // Despite its name, the button that starts the race. The tutorial's finger points at it.
  engine::Ref<engine::RectTransform> FakeRaceButton() const { return fakeRaceButton; }
  void Declare(engine::Declaration& d) override;

 private:
  Row<DRace> mRaceData;
  int mRaceIndex = 0;
  engine::Ref<engine::TextLabel> title;
  engine::Ref<engine::TextLabel> objective;
  engine::Ref<StoryCharacterImage> character;
  engine::Ref<engine::RectTransform> fakeRaceButton;
};

}  // namespace UI
