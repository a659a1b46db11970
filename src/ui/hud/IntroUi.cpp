/*
 * Writes the texts of the current race on three cards and handles the taps that lead through them.
 * A tap sends the same trigger to both animators, which keeps cards and scene in step; on the last
 * card it cuts the shot and disables the animators instead. IntroUiShot creates the cards and
 * hands them its own shot and animator.
 */
#include "ui/hud/IntroUi.h"
#include "engine/core/Register.h"
#include "engine/interface/Template.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/cinematics/CinematicCutscene.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/hud/FilmOverlay.h"

using namespace engine;

namespace UI {

REGISTER(IntroUi);
REGISTER(IntroUiShot);

void IntroUi::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(animator_ui);
  OPTIONAL(animator_3d);
  FIELD(button);
  OPTIONAL(cinematicShot);
  FIELD(cards);
  CALL(Tap);
}

void IntroUi::AtFirstFrame() {
  button->onClick.Add<&IntroUi::Tap>(this);
  const Row<DRace> race = Storage::User().ProgressData().currentRace;
  // Without a race, the cards keep the texts of the template. Taps still work, since the button
  // was connected before.
  if (!race) return;
  const RaceTitle title = TitleOf(race);
  cards[0]->SetText(title.name);
  cards[1]->SetText(title.description);
  const std::string objective = DRace::GetRaceObjectiveText(race);
  // For a race without a description, TitleOf returns the objective. The third card then shows the short description.
  const bool isShownAlready = objective == title.description;
  cards[2]->SetText(isShownAlready ? DRace::GetRaceShortDescription(race) : objective);
}

// Also called by the animation at the end of the last card.
void IntroUi::Tap() {
  // Asked once, before an animator is changed, so that both are treated alike.
  const bool isLastCard = animator_ui->HasTag("intro-ui-03");  // see assets/animators/introUi.json
  if (isLastCard && cinematicShot) cinematicShot->Cut();
  for (const Ref<Animator>& animator : {animator_ui, animator_3d}) {
    if (!animator) continue;
    if (isLastCard) animator->SetEnabled(false);
    else animator->SetTrigger("nextState");
  }
}

void IntroUiShot::AtEnable() {
  ui = Templates::Make("hud/IntroUi", object);
  const Ref<IntroUi> cards = ui->Get<IntroUi>();
  // The two references can be set after the cards are made, because Tap uses them and AtFirstFrame
  // doesn't.
  cards->cinematicShot = object->Get<KovraEngine::CinematicShot>();
  cards->animator_3d = object->Get<Animator>();
}

void IntroUiShot::AtDisable() {
  if (ui) ui->Destroy();
}

}  // namespace UI
