#include "engine/particles/ParticleSettings.h"
#include <algorithm>

namespace engine {

bool ValueOverLife::IsZero() const {
  auto isZero = [](const Curve& c) {
    return std::all_of(c.Keys().begin(), c.Keys().end(),
        [](const Curve::Key& k) { return k.value == 0 && k.inTangent == 0 && k.outTangent == 0; });
  };
  return isZero(low) && isZero(high);
}

ValueOverLife ValueOverLife::Negated() const {
  auto negated = [](const Curve& c) {
    std::vector<Curve::Key> keys = c.Keys();
    for (Curve::Key& k : keys) {
      k.value = -k.value;
      k.inTangent = -k.inTangent;
      k.outTangent = -k.outTangent;
    }
    return Curve(std::move(keys));
  };
  return {negated(low), negated(high)};
}

}  // namespace engine
