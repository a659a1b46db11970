#pragma once
#include <string>
#include "engine/core/EnumNames.h"
#include "game/data/dialogue/DPopupData.h"

// A message popup. Its text has the parts title|body|confirm|cancel|other; the last three are the labels of its buttons.
class DMessageData : public DPopupData {
 public:
  // Common: has no icon. Alert: has a warning sign, as for an error. CaseAlert: shows a case. Warning: like Alert, but confirming
  // gives something up or costs something.
  ENUM_IN_CLASS(eMessageType, NULL_ = -1, Common, Alert, CaseAlert, Warning)

  eMessageType messageType = eMessageType::Common;

  // ---- texts in the player's language; "" for a missing button
  std::string Title() const { return GetCopySplit(TitlePart); }
  std::string Body() const { return GetCopySplit(BodyPart); }
  std::string Confirm() const { return GetCopySplit(ConfirmPart); }
  std::string Cancel() const { return GetCopySplit(CancelPart); }
  std::string Other() const { return GetCopySplit(OtherPart); }

  // ---- English texts, for analytics
  std::string enConfirm() const { return GetEnglishSplit(ConfirmPart); }
  std::string enCancel() const { return GetEnglishSplit(CancelPart); }
  std::string enOther() const { return GetEnglishSplit(OtherPart); }

  // ---- not called by the game yet
  std::string enTitle() const { return GetEnglishSplit(TitlePart); }
  std::string enBody() const { return GetEnglishSplit(BodyPart); }
  bool HasConfirmButton() const { return !Confirm().empty(); }
  bool HasCancelButton() const { return !Cancel().empty(); }
  bool HasOtherButton() const { return !Other().empty(); }

 private:
  enum Part { TitlePart, BodyPart, ConfirmPart, CancelPart, OtherPart };
};
