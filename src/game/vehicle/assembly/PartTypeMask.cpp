#include "game/vehicle/assembly/PartTypeMask.h"

std::string PartTypeMask::ToString() const {
  std::string names;  // None, which All() contains, has no name here
  for (int type = 0; type < int(DPart::ePartType::MAX); ++type)
    if (IsSet(DPart::ePartType(type)))
      names.append(names.empty() ? "" : "|").append(engine::EnumNames<DPart::ePartType>::Of(DPart::ePartType(type)));
  return "PartTypeMask(" + names + ")";
}
