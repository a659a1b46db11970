/*
 * Fills the list once, on opening: each achievement that has a text gets its own copy of a
 * template row, with name, goal, a mark for "done" and a progress bar. Nothing here updates the
 * rows afterwards.
 */
#include "ui/settings/AchievementsPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Graphics.h"
#include "game/data/sheets/common/Achievements.h"
#include "game/data/sheets/ui/Copy.h"
#include "game/services/DAchievements.h"
#include "toolkit/widgets/ProgressBar.h"

using namespace engine;

namespace UI::Popups {

REGISTER(AchievementsPopup);

void AchievementsPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(row);
  CALL(ClosePopup);
}

void AchievementsPopup::OpenWith(const std::any&, ClosedCallback closed) {
  OnInitialise(std::move(closed));
  for (const Row<DAchievements> achievement : Data_Common::Achievements()) {
    const Row<DCopy> text = Data_UI::Copy().Item("Achievement_" + achievement->id);
    if (text) AddRow(*achievement, *text);  // economy data from the server may contain achievements without a text
  }
  // AddRow doesn't activate its copies, so the template is hidden only after the last one has been
  // made.
  row->SetActive(false);
}

void AchievementsPopup::AddRow(const DAchievements& achievement, const DCopy& text) {
  const Ref<SceneObject> copy = row->Copy(row->Parent());
  copy->FindDescendant("Name")->Get<TextLabel>()->SetText(text.NameSplit());
  copy->FindDescendant("Goal")->Get<TextLabel>()->SetText(text.DescriptionSplit());
  copy->FindDescendant("Done")->SetActive(achievement.IsUnlocked());

  // With valueToUnlock 50 and a current value of 20, the bar shows 20 of 50. With valueToUnlock 1
  // it stays hidden, as it does once the achievement is unlocked.
  const bool takesSeveralSteps = achievement.valueToUnlock > 1;
  const Ref<ProgressBar> progress = copy->FindDescendant("Progress")->Get<ProgressBar>();
  progress->object->SetActive(takesSeveralSteps && !achievement.IsUnlocked());
  progress->Setup(float(achievement.valueToUnlock));
  progress->SetProgress(float(achievement.CurrentValue()));
}

}  // namespace UI::Popups
