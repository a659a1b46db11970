#include "ui/settings/AchievementsPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Graphics.h"
#include "game/data/sheets/common/Achievements.h"
#include "game/data/sheets/ui/Copy.h"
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
  for (const auto achievement : Data_Common::Achievements()) {
    const Row<DCopy> text = Data_UI::Copy().Item("Achievement_" + achievement->id);
    if (!text) continue;  // economy data from the server may contain achievements without a text
    const Ref<SceneObject> entry = row->Copy(row->Parent());
    entry->FindDescendant("Name")->Get<TextLabel>()->SetText(text->NameSplit());
    entry->FindDescendant("Goal")->Get<TextLabel>()->SetText(text->DescriptionSplit());
    entry->FindDescendant("Done")->SetActive(achievement->IsUnlocked());
    const Ref<ProgressBar> progress = entry->FindDescendant("Progress")->Get<ProgressBar>();
    progress->object->SetActive(!achievement->IsUnlocked() && achievement->valueToUnlock > 1);
    progress->Setup(float(achievement->valueToUnlock), /*minValue=*/0, /*labelIsInt=*/true, /*maxValueSuffix=*/"");
    progress->SetProgress(float(achievement->CurrentValue()));
  }
  row->SetActive(false);
}

}  // namespace UI::Popups
