/*
 * Fills the rows and the card of the training's race list and drives their animators. A row is
 * bound to a race first and then put into a state, while the card is bound to the race that its
 * button starts. A state set without animation jumps to the end of its clip; the two celebrations
 * play visibly, each with a sound.
 */
#include "ui/training/TrainingItems.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/ui/Character.h"
#include "game/race/modes/DTraining.h"

using namespace engine;

namespace UI {

REGISTER(TrainingMissionItem);
REGISTER(TrainingCurrentMissionItem);

void TrainingMissionItem::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_TitleText);
}

void TrainingMissionItem::Bind(Row<DRace> raceData) {
  mRaceData = raceData;
  m_TitleText->SetText(raceData->NameSplit());
}

void TrainingMissionItem::SetAnimatorConditions(ViewState state) {
  const Ref<Animator> animator = object->Get<Animator>();
  animator->SetBool("Completed", state == ViewState::Completed);
  animator->SetBool("Locked", state == ViewState::Locked);
}

void TrainingMissionItem::SetState(ViewState state) {
  SetAnimatorConditions(state);  // otherwise the animator could leave the state again
  const Ref<Animator> animator = object->Get<Animator>();
  // The clips have to be named exactly like the enum values, for example "Locked", so renaming a
  // value needs the same change in the animator.
  const std::string animation(EnumNames<ViewState>::Of(state));  // there is an animation for each state
  animator->Play(animation, /*normalizedTime=*/1);               // jumps to the animation's end
  animator->Update(0);                                           // applies the pose at once
}

void TrainingMissionItem::PlayCompleteAnimation() {
  // Starts from a known pose, so that the change of the conditions leads from Unlocked to
  // Completed whatever the row showed before.
  SetState(ViewState::Unlocked);
  SetAnimatorConditions(ViewState::Completed);  // starts the animation
  Data_Audio::sounds().UITrainingGreenTick()->Play();
}

// ---- the next race

void TrainingCurrentMissionItem::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(title);
  FIELD(objective);
  FIELD(character);
  FIELD(fakeRaceButton);
  CALL(OnPressed);
}

void TrainingCurrentMissionItem::Bind(Row<DRace> raceData, int raceIndex) {
  mRaceData = raceData;
  mRaceIndex = raceIndex;
  title->SetText(raceData->NameSplit());
  objective->SetText(raceData->DescriptionSplit());
  character->Bind(Data_UI::Character().Char_Vorlan());  // leads the training
}

void TrainingCurrentMissionItem::PlayUnlockedAnimation() {
  object->Get<Animator>()->Play("Unlock");
  Data_Audio::sounds().UITrainingNewMissionUnlocked()->Play();
}

void TrainingCurrentMissionItem::OnPressed() { DTraining::Start(mRaceData); }

}  // namespace UI
