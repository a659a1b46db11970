/*
 * Hooks the click up once, to Open, which reads the stored article at each press, so SetArticle
 * can change it at any time.
 */
#include "ui/settings/HelpShiftInfoButton.h"
#include "engine/core/Register.h"
#include "game/boot/Main.h"
#include "toolkit/widgets/KovraButton.h"

REGISTER(HelpShiftInfoButton);

void HelpShiftInfoButton::AtCreation() { object->Get<KovraButton>()->onClick.Add<&HelpShiftInfoButton::Open>(this); }

void HelpShiftInfoButton::SetArticle(const std::string& id) {
  article = id;
  object->SetActive(!article.empty());
}

void HelpShiftInfoButton::Open() { Main::OpenHelpShift(article); }
