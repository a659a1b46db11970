#pragma once
#include <string>
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/interface/Graphics.h"

class DCopy;

// Shows a translated text on the label of the same object, in the chosen language, with values in its placeholders. In templates,
// "id" selects the text. A component whose id has no text disables itself, since code sets such a label's text.
class TranslationElement : public engine::Component {
 public:
  ENUM_IN_CLASS(TranslationSource, Copy, CarTypes, CaseNames)

  // Chooses another text; no-op if it is the same. refresh: pass false if SetParams follows, which updates the label anyway.
  void SetTranslationID(const std::string& id, bool refresh = true) { SetTranslationID(translationSource, id, refresh); }
  void SetParams(int startIndex, const std::vector<std::string>& values);  // sets the values for {startIndex} and those that follow
  void SetParam(int index, const std::string& value);
  void RefreshElement();  // writes the text to the label again

  // Updates the texts of all canvases, active or not, after a change of language. Also sets the language's rules for line breaks.
  static void RefreshAll();

  void AtCreation() override;
  void AtEnable() override { RefreshElement(); }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetTranslationID(TranslationSource source, const std::string& id, bool refresh = true);
  const std::string& GetTranslationID() const { return translationID; }

 private:
  const DCopy* FindRow() const;  // null if the sheet has no such ID
  std::string FormattedCopy() const;
  engine::Ref<engine::TextLabel> Label() const { return object->Get<engine::TextLabel>(); }

  TranslationSource translationSource = TranslationSource::Copy;
  std::string translationID;
  // Select a part of the text. If both are set, only paramIndex applies. If both are -1, the label shows the whole text, with
  // stringParams in its placeholders.
  int paramIndex = -1;  // shows only this item of a text separated by ","
  int splitIndex = -1;  // shows only this part of a text separated by "|"
  std::string format;   // text around the translation, which takes the place of {0}: "{0}!"
  std::vector<std::string> stringParams;
};

// Gives the label on the same object a different font size for Chinese, Japanese and Korean. No template uses it yet.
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
