/*
 * Lists the limits of both range types as fields for engine::Declaration.
 */
#include "core/Ranges.h"
#include "engine/core/Declaration.h"

void FloatRange::Declare(engine::Declaration& d) {
  FIELD(m_Min);
  FIELD(m_Max);
}

void Vector3Range::Declare(engine::Declaration& d) {
  FIELD(m_Min);
  FIELD(m_Max);
}
