/*
 * Shows a line of text between the store's items, with an optional info button and an optional
 * animation. A press on the button opens the help article that suits the active tab.
 */
#include "ui/store/StoreDividerScrollItem.h"
#include "engine/animation/Animator.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/boot/Main.h"
#include "game/data/sheets/common/Tracking.h"
#include "toolkit/framework/HomeHistoryTag.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;

namespace UI::Store {

REGISTER(StoreDividerScrollItem);

void StoreDividerScrollItem::Declare(Declaration& d) {
  BaseScrollerItem::Declare(d);
  FIELD(text);
  OPTIONAL(infoButton);
  OPTIONAL(anim);
  // The number in the header is the default for templates that don't bring their own.
  FIELD(defaultHelpshiftId);
  CALL(OnInfoButtonPressed);
}

void StoreDividerScrollItem::HideInfoButton() {
  // Not every template has the button, so the caller needn't check for it.
  if (infoButton) infoButton->object->SetActive(false);
}
void StoreDividerScrollItem::AnimateDividerSheen() {
  if (anim) anim->Play("DividerSheen");
}

void StoreDividerScrollItem::OnInfoButtonPressed() {
  // Numbers of help articles in assets/server/pages.json
  constexpr const char* casesArticle = "88";
  constexpr const char* eventsArticle = "59";
  // On the home screen, GetActiveScreen returns the name of its tab.
  const auto tab = EnumNames<MainNavModules>::Find(UIScreenManager::GetActiveScreen());
  if (tab == MainNavModules::Store) {
    // Only presses in the store are tracked.
    Data_Common::Tracking().Event_Store()->LogEvent({.action = {"Press"}, .label = {"Case Info"}});
    Main::OpenHelpShift(casesArticle);
  } else if (tab == MainNavModules::Events) {
    Main::OpenHelpShift(eventsArticle);
  } else {
    Main::OpenHelpShift(defaultHelpshiftId);
  }
}

}  // namespace UI::Store
