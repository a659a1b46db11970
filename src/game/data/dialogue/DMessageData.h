#pragma once
#include <string>
#include "engine/core/EnumNames.h"
#include "game/data/dialogue/DPopupData.h"

// A message popup. Its text has the parts title|body|confirm|cancel|other button.
class DMessageData : public DPopupData {
 public:
  // Common: has no icon. Alert: has a warning sign, as for an error. CaseAlert: shows a case. Warning: like Alert, but confirming
  // gives something up or costs something.
  ENUM_IN_CLASS(eMessageType, NULL_ = -1, Common, Alert, CaseAlert, Warning)

  eMessageType messageType = eMessageType::Common;

  std::string Title() const { return NameSplit(); }
  std::string Body() const { return DescriptionSplit(); }
  std::string Confirm() const { return InGameDisplaySplit(); }
  std::string Cancel() const { return GetCopySplit(3); }
  std::string Other() const { return GetCopySplit(4); }
  // The English texts, for analytics
  std::string enConfirm() const { return GetEnglishSplit(2); }
  std::string enCancel() const { return GetEnglishSplit(3); }
  std::string enOther() const { return GetEnglishSplit(4); }

  // ---- not called by the game yet
  std::string enTitle() const { return GetEnglishSplit(0); }
  std::string enBody() const { return GetEnglishSplit(1); }
  bool HasConfirmButton() const { return !Confirm().empty(); }
  bool HasCancelButton() const { return !Cancel().empty(); }
  bool HasOtherButton() const { return !Other().empty(); }
};
