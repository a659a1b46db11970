/*
 * Opens this component's help article on a click; needs a KovraButton on the same object.
 */
#include "ui/widgets/HelpShiftInfoButton.h"
#include "boot/Main.h"
#include "engine/core/Register.h"
#include "ui/widgets/KovraButton.h"

REGISTER(HelpShiftInfoButton);

void HelpShiftInfoButton::AtCreation() { object->Get<KovraButton>()->onClick.Add<&HelpShiftInfoButton::Open>(this); }
void HelpShiftInfoButton::Open() { Main::OpenHelpShift(article); }
