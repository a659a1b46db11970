#pragma once
#include <optional>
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
  void SetParam(int index, const std::string& value) { SetParams(index, {value}); }
  void RefreshElement();  // writes the text to the label again

  // Updates the texts of all objects, active or not, and the rules for line breaks, after a change of language.
  static void ApplyLanguage();

  void AtCreation() override;
  void AtEnable() override { RefreshElement(); }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetTranslationID(TranslationSource source, const std::string& id, bool refresh = true);
  const std::string& GetTranslationID() const { return translationID; }

 private:
  const DCopy* FindRow() const;  // null if the sheet has no such ID
  std::string SelectPart(const DCopy& row) const;
  std::string FormattedCopy() const;
  engine::Ref<engine::TextLabel> Label() const { return object->Get<engine::TextLabel>(); }

  TranslationSource translationSource = TranslationSource::Copy;
  std::string translationID;
  std::optional<int> paramIndex;          // shows only this item of a text separated by ","
  std::optional<int> splitIndex;          // shows only this part of a text separated by "|"
  std::vector<std::string> stringParams;  // values for the placeholders of a text that is shown as a whole
  std::string format;                     // text around the translation, which takes the place of {0}: "{0}!"
};
