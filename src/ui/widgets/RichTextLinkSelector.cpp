/*
 * Runs the action registered for a link's index when a tap on the label ends there.
 */
#include "ui/widgets/RichTextLinkSelector.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(RichTextLinkSelector);

Ref<RichTextLinkSelector> RichTextLinkSelector::SetupLinkSelector(Ref<SceneObject> label) {
  Ref<RichTextLinkSelector> selector = label->Get<RichTextLinkSelector>();
  if (!selector) selector = label->Add<RichTextLinkSelector>();
  selector->SetEnabled(true);
  return selector;
}

void RichTextLinkSelector::AtCreation() {
  label = object->Get<TextLabel>();
  label->SetTouchTarget(true);  // texts let pointers through
}

void RichTextLinkSelector::AtPointerDown(PointerEvent& event) { linkDepressed = LinkAt(event) >= 0; }
void RichTextLinkSelector::AtPointerUp(PointerEvent& event) {
  // The exchange clears the flag, so a press runs one action at most. The release picks the link:
  // from link 0 to link 2 runs the action of 2.
  if (!std::exchange(linkDepressed, false)) return;
  if (auto found = OnLinkPressed.find(LinkAt(event)); found != OnLinkPressed.end()) found->second();
}
