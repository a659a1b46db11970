#pragma once
#include <string>
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/interface/Graphics.h"

class DCopy;

// Shows a row of copy on the label of the same object, in the chosen language, with values in its placeholders. Templates call the
// row "id".
class TranslationElement : public engine::Component {
 public:
  ENUM_IN_CLASS(TranslationSource, Copy, CarTypes, CaseNames)

  void SetTranslationID(const std::string& id, bool refresh) { SetTranslationID(translationSource, id, refresh); }
  void SetTranslationID(TranslationSource source, const std::string& id, bool refresh);  // no-op if the ID is unchanged
  void SetParams(int startIndex, const std::vector<std::string>& values);
  void SetParam(int index, const std::string& value);
  void RefreshElement();

  static void RefreshAll();  // for all canvases, active or not; called after a change of language

  void AtCreation() override;
  void AtEnable() override { RefreshElement(); }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  const std::string& GetTranslationID() const { return translationID; }

 private:
  const DCopy* Row(TranslationSource source) const;  // null if that sheet has no such ID
  std::string FormattedCopy() const;
  engine::Ref<engine::TextLabel> Label() const { return object->Get<engine::TextLabel>(); }

  TranslationSource translationSource = TranslationSource::Copy;
  std::string translationID;
  int paramIndex = -1;  // shows only this item of a text separated by ","
  int splitIndex = -1;  // shows only this part of a text separated by "|"
  std::string format;   // text around it, such as "{0}!"
  std::vector<std::string> stringParams;
};

// Gives the label on the same object a different font size for Chinese, Japanese and Korean.
class CJKFontSizer : public engine::Component {
 public:
  void SetCJKFontSize();
  void AtCreation() override;
  void AtFirstFrame() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  // Font sizes in units, or the largest ones for a label that shrinks to fit.
  float fontSizeCJK = 32;
  float fontSizeStandard = 32;
  engine::Ref<engine::TextLabel> label;
};
