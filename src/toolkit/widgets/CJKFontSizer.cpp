/*
 * Picks a label's font size by language. The label is looked up at creation; from the first frame
 * on, the size follows each change of language.
 */
#include "toolkit/widgets/CJKFontSizer.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

REGISTER(CJKFontSizer);

void CJKFontSizer::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(fontSizeCJK);
  FIELD(fontSizeStandard);
}

void CJKFontSizer::AtCreation() {
  label = object->Get<TextLabel>();
  if (!label) LogError("this object has no label whose size can be set", this);
}

void CJKFontSizer::AtFirstFrame() {
  if (!label) return;
  UIScreenManager::LanguageChanged.Add<&CJKFontSizer::SetCJKFontSize>(this);
  // The subscription covers later changes, so the current language needs this call.
  SetCJKFontSize();
}

void CJKFontSizer::SetCJKFontSize() {
  if (label) label->SetFontSize(DCopy::IsLanguageCJK() ? fontSizeCJK : fontSizeStandard);
}
