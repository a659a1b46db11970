#pragma once
#include "data/dialogue/DPopupData.h"
#include "engine/core/EnumNames.h"

// A message popup. Its text has the parts title|body|confirm|cancel|other button.
class DMessageData : public DPopupData {
 public:
  ENUM_IN_CLASS(eMessageType, NULL_ = -1, Common, Alert, CaseAlert)

  eMessageType messageType = eMessageType::Common;
};
