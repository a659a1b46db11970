#include "toolkit/widgets/ContentSizeLimiter.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "toolkit/framework/UIExtension.h"

using namespace engine;

REGISTER(ContentSizeLimiter);

void ContentSizeLimiter::Declare(Declaration& d) {
  Component::Declare(d);
  OPTIONAL(labelText);
  OPTIONAL(fitter);
  FIELD(restriction);
  FIELD(maxWidthAllowed);
  FIELD(maxTextLenghtAllowed);
}

int ContentSizeLimiter::TextLength() const { return labelText->CharacterCount(); }

bool ContentSizeLimiter::CheckIfOversized() {
  if (restriction == Restriction::ByTextLenght) return TextLength() >= maxTextLenghtAllowed;  // at the limit, Limit has to measure
  return rect.Width() >= maxWidthAllowed;
}

// Measures again after a change of text: while its fitter is disabled, the label doesn't resize, so AtResized isn't called.
void ContentSizeLimiter::AfterFrame() {
  if (labelText && labelText->Text() != measuredText) Update();
}

void ContentSizeLimiter::Update() {
  if (isLimiting) return;  // Limit resizes the label, so AtResized calls this function again
  isLimiting = true;
  Limit();
  isLimiting = false;
}

void ContentSizeLimiter::Limit() {
  if (!fitter) return LogError("You need to reference the parent's Content Size Fitter to this component", this);
  if (!labelText) labelText = object->Get<TextLabel>();
  measuredText = labelText->Text();
  fitter->SetEnabled(true);
  LayOutAll(fitter->rect);
  if (!CheckIfOversized()) return;
  // The label's width at exactly the maximum length is the limit for longer texts. Until it is known, the template's value applies.
  if (restriction == Restriction::ByTextLenght && TextLength() == maxTextLenghtAllowed)
    maxWidthAllowed = UIExtension::GetWidth(&rect);
  fitter->SetEnabled(false);
  UIExtension::SetWidth(&rect, maxWidthAllowed);
}
