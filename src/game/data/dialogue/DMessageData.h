#pragma once
#include "engine/core/EnumNames.h"
#include "game/data/dialogue/DPopupData.h"

// A message popup. Its text has the parts title|body|confirm|cancel|other button.
class DMessageData : public DPopupData {
 public:
  // Warning: an alert whose confirmation gives something up or costs something.
  ENUM_IN_CLASS(eMessageType, NULL_ = -1, Common, Alert, CaseAlert, Warning)

  eMessageType messageType = eMessageType::Common;

  std::string Title() const { return GetCopySplit(0, false); }
  std::string Body() const { return GetCopySplit(1, false); }
  std::string Confirm() const { return GetCopySplit(2, false); }
  std::string Cancel() const { return GetCopySplit(3, false); }
  std::string Other() const { return GetCopySplit(4, false); }
  std::string enTitle() const { return GetCopySplit(0, true); }
  std::string enBody() const { return GetCopySplit(1, true); }
  std::string enConfirm() const { return GetCopySplit(2, true); }
  std::string enCancel() const { return GetCopySplit(3, true); }
  std::string enOther() const { return GetCopySplit(4, true); }
  bool HasConfirmButton() const { return !Confirm().empty(); }
  bool HasCancelButton() const { return !Cancel().empty(); }
  bool HasOtherButton() const { return !Other().empty(); }
};
