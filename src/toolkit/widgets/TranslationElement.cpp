#include "toolkit/widgets/TranslationElement.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "game/data/sheets/cars/CarTypes.h"
#include "game/data/sheets/common/CaseNames.h"
#include "game/data/sheets/ui/Copy.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/ForKeyboard.h"

using namespace engine;

REGISTER(TranslationElement);
REGISTER(CJKFontSizer);

void TranslationElement::Declare(Declaration& d) {
  Component::Declare(d);
  d.Field("id", translationID);
  d.Field("source", translationSource);
  FIELD(paramIndex);
  FIELD(splitIndex);
  FIELD(format);
  FIELD(stringParams);
}

const DCopy* TranslationElement::FindRow() const {
  if (translationID.empty()) return nullptr;
  if (translationSource == TranslationSource::CarTypes) return Data_Cars::CarTypes().Item(translationID);
  if (translationSource == TranslationSource::CaseNames) return Data_Common::CaseNames().Item(translationID);
  return ForKeyboard(Data_UI::Copy(), Data_UI::Copy().Item(translationID)).Get();
}

void TranslationElement::AtCreation() {
  if (!Label()) SetEnabled(false);
  const bool isTextFromCode = !FindRow();
  if (isTextFromCode) SetEnabled(false);  // a refresh would delete that text
}

void TranslationElement::SetTranslationID(TranslationSource source, const std::string& id, bool refresh) {
  if (id == translationID && source == translationSource) return;
  translationSource = source;
  translationID = id;
  if (refresh) RefreshElement();
}

void TranslationElement::SetParams(int startIndex, const std::vector<std::string>& values) {
  if (stringParams.size() < size_t(startIndex) + values.size()) stringParams.resize(size_t(startIndex) + values.size());
  std::copy(values.begin(), values.end(), stringParams.begin() + startIndex);
  RefreshElement();
}
void TranslationElement::SetParam(int index, const std::string& value) { SetParams(index, {value}); }

std::string TranslationElement::FormattedCopy() const {
  const DCopy* row = FindRow();
  if (!row) return "";
  std::string text;  // which part of the row is shown: see paramIndex
  if (paramIndex != -1) text = row->Item(paramIndex);
  else if (splitIndex != -1) text = row->Split().at(size_t(splitIndex));
  else text = stringParams.empty() ? row->copy() : row->ListVars(stringParams);
  if (format.empty()) return text;
  try {
    return DCopy::GetVars(format, text);
  } catch (const std::invalid_argument&) {  // the format has a mistake, such as "{1}"
    return text;
  }
}

void TranslationElement::RefreshElement() {
  if (Ref<TextLabel> label = Label()) label->SetText(FormattedCopy());
}

void TranslationElement::RefreshAll() {
  RichText::language = EnumNames<DCopy::eLanguage>::Of(DCopy::Language());
  for (auto& canvas : SceneObject::AllInScenes<Canvas>(engine::Inactive::Include))
    if (canvas->IsRoot())
      for (auto& element : canvas->object->All<TranslationElement>(Scope::Descendants, Inactive::Include))
        if (element->FindRow()) element->RefreshElement();  // other texts come from code
}

// ---- sizes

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
  SetCJKFontSize();
}
void CJKFontSizer::AtDestruction() { UIScreenManager::LanguageChanged.Remove<&CJKFontSizer::SetCJKFontSize>(this); }
void CJKFontSizer::SetCJKFontSize() {
  if (label) label->SetFontSize(DCopy::IsLanguageCJK() ? fontSizeCJK : fontSizeStandard);
}
