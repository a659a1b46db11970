/*
 * Looks up a translated text by its id in one of three sheets, picks the part to show, puts it
 * into the format if there is one, and writes the result to the label. RefreshElement runs this
 * whole path when the component is enabled, when its id or values change, and when the language
 * changes. A label whose id has no row belongs to other code, so AtCreation disables its component
 * and ApplyLanguage skips it.
 */
#include "toolkit/widgets/TranslationElement.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/cars/CarTypes.h"
#include "game/data/sheets/common/CaseNames.h"
#include "game/data/sheets/ui/Copy.h"
#include "toolkit/widgets/ForKeyboard.h"

using namespace engine;

REGISTER(TranslationElement);

void TranslationElement::Declare(Declaration& d) {
  Component::Declare(d);
  d.Field("id", translationID);
  d.Field("source", translationSource);
  FIELD(paramIndex);
  FIELD(splitIndex);
  FIELD(format);
  FIELD(stringParams);
}

void TranslationElement::AtCreation() {
  const bool isTextFromCode = !FindRow();  // a refresh would delete that text
  if (isTextFromCode || !Label()) SetEnabled(false);
}

// ---- choice of the text

void TranslationElement::SetTranslationID(TranslationSource source, const std::string& id, bool refresh) {
  if (id == translationID) return;  // even if the source is another one
  translationSource = source;
  translationID = id;
  if (refresh) RefreshElement();
}

void TranslationElement::SetParams(int startIndex, const std::vector<std::string>& values) {
  const size_t start = size_t(startIndex);
  // The list only grows: if it is empty, two values from index 2 on give it four entries, of which
  // 0 and 1 are empty strings.
  if (stringParams.size() < start + values.size()) stringParams.resize(start + values.size());
  std::ranges::copy(values, stringParams.begin() + startIndex);
  RefreshElement();
}

// ---- the text on the label

const DCopy* TranslationElement::FindRow() const {
  if (translationID.empty()) return nullptr;
  switch (translationSource) {
    case TranslationSource::Copy: return ForKeyboard(Data_UI::Copy(), Data_UI::Copy().Item(translationID)).Get();
    case TranslationSource::CarTypes: return Data_Cars::CarTypes().Item(translationID);
    case TranslationSource::CaseNames: return Data_Common::CaseNames().Item(translationID);
  }
  return nullptr;
}

std::string TranslationElement::SelectPart(const DCopy& row) const {
  // paramIndex wins over splitIndex, and with either of them stringParams is not used.
  if (paramIndex) return row.Item(*paramIndex);
  if (splitIndex) return row.Split().at(size_t(*splitIndex));
  return stringParams.empty() ? row.copy() : row.ListVars(stringParams);
}

std::string TranslationElement::FormattedCopy() const {
  const DCopy* row = FindRow();
  if (!row) return "";
  const std::string text = SelectPart(*row);
  if (format.empty()) return text;
  try {
    // With the format "{0}!", the text "Go" becomes "Go!".
    return DCopy::GetVars(format, text);
  } catch (const std::invalid_argument&) {  // the format has a mistake, such as "{1}"
    return text;
  }
}

void TranslationElement::RefreshElement() {
  if (Ref<TextLabel> label = Label()) label->SetText(FormattedCopy());
}

void TranslationElement::ApplyLanguage() {
  // Has to come before the loop, so that the labels get their new texts under the new language's
  // rules.
  RichText::language = EnumNames<DCopy::eLanguage>::Of(DCopy::Language());
  for (auto& element : SceneObject::AllInScenes<TranslationElement>(Inactive::Include))
    if (element->FindRow()) element->RefreshElement();  // other texts come from code
}
