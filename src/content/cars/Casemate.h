#pragma once
#include "content/cars/CarShell.h"

namespace content {

// Dimensions of a casemate, the armoured body that some trucks have behind their cab. Its left half, seen from behind:
//
//            roofHalfWidth
//       top   __________
//            /
//     waist /
//           |
//           |
//      base |___________
//             halfWidth
struct Casemate {
  explicit Casemate(const CarShell& truck);

  float front, back;       // z
  float base, waist, top;  // heights
  float halfWidth;
  float roofHalfWidth;

  float Length() const { return front - back; }
};

}  // namespace content
