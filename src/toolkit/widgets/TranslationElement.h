#pragma once
#include "engine/core/EnumNames.h"
#include "engine/interface/Graphics.h"

class DCopy;

// Keeps the label beside it in the chosen language: shows a row of copy, with values in its places. Templates call the row
// "id".
class TranslationElement : public engine::Component {
 public:
  ENUM_IN_CLASS(TranslationSource, Copy, CarTypes, CaseNames)

  void SetTranslationID(const std::string& id, bool refresh) { SetTranslationID(translationSource, id, refresh); }
  void SetTranslationID(TranslationSource source, const std::string& id, bool refresh);  // the id it has already changes nothing
  const std::string& GetTranslationID() const { return translationID; }
  void SetParams(int startIndex, const std::vector<std::string>& values);
  void SetParam(int index, const std::string& value);
  void RefreshElement();

  static void RefreshAll();  // under all canvases, active or not; after the language has changed

  void AtCreation() override;
  void AtEnable() override { RefreshElement(); }
  void Declare(engine::Declaration& d) override;

 private:
  const DCopy* Row(TranslationSource source) const;  // none: that sheet has no such id
  std::string FormattedCopy() const;
  engine::Ref<engine::TextLabel> Label() const { return object->Get<engine::TextLabel>(); }

  TranslationSource translationSource = TranslationSource::Copy;
  std::string translationID;
  int paramIndex = -1;  // shows only this item of the text's "," list
  int splitIndex = -1;  // shows only this one of its "|" parts
  std::string format;   // around it: "{0}!"
  std::vector<std::string> stringParams;
};

// Gives the label beside it another size for Chinese, Japanese and Korean.
class CJKFontSizer : public engine::Component {
 public:
  void SetCJKFontSize();
  void AtCreation() override;
  void AtFirstFrame() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  float fontSizeCJK = 32, fontSizeStandard = 32;  // units; the largest, for a label that shrinks to fit
  engine::Ref<engine::TextLabel> label;
};
