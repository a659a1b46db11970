#pragma once
#include "content/cars/CarShell.h"

namespace content {

// Measures of a casemate, the armoured body that some trucks have behind their cab. Its right half, seen from behind:
//
//     roofHalfWidth
//     __________ top
//               \.
//                \ waist
//                |
//                |
//     ___________| base
//       halfWidth
struct Casemate {
  explicit Casemate(const CarShell& truck);

  float front, back;       // z
  float base, waist, top;  // heights
  float halfWidth;
  float roofHalfWidth;

  float Length() const { return front - back; }
};

}  // namespace content
