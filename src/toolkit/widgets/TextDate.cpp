/*
 * Fills the current day, month and year into the declared format whenever the component is
 * enabled; the text then stays until the next time.
 */
#include "toolkit/widgets/TextDate.h"
#include <chrono>
#include "core/extensions/TextExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "toolkit/widgets/StringHelpers.h"

using engine::Clock;

REGISTER(TextDate);

void TextDate::Declare(engine::Declaration& d) {
  Component::Declare(d);
  d.Field("format", m_Format);
  d.OptionalField("label", m_TextField);
}

void TextDate::AtEnable() {
  if (!m_TextField) m_TextField = object->Get<engine::TextLabel>();
  if (!m_TextField) return;
  constexpr int64_t ticksPerDay = Clock::TicksPerSecond * 24 * 60 * 60;
  // The ticks are already in local time, so the integer division gives whole local days, and no
  // time zone may be applied afterwards.
  const std::chrono::days daysSince1970((Clock::LocalTicks() - Clock::UnixEpoch) / ticksPerDay);
  const std::chrono::year_month_day today = std::chrono::sys_days(daysSince1970);
  std::string date = m_Format;
  // The inserted digits can't match a later placeholder.
  Norv::Extensions::ReplaceAll(date, "dd", StringHelpers::TwoDigits(int(unsigned(today.day()))));
  Norv::Extensions::ReplaceAll(date, "MM", StringHelpers::TwoDigits(int(unsigned(today.month()))));
  Norv::Extensions::ReplaceAll(date, "yyyy", std::to_string(int(today.year())));
  m_TextField->SetText(date);
}
