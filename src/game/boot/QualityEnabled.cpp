#include "game/boot/QualityEnabled.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/UserSettingsData.h"

using namespace engine;

namespace Kovra {

REGISTER(QualityEnabled);

void QualityEnabled::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_MinQuality);
}
void QualityEnabled::AtCreation() { UserSettingsData::OnQualityChanged.Add<&QualityEnabled::UpdateForQuality>(this); }
void QualityEnabled::AtDestruction() { UserSettingsData::OnQualityChanged.Remove<&QualityEnabled::UpdateForQuality>(this); }
void QualityEnabled::SetActiveFromQualityImmediately() { UpdateForQuality(UserSettingsData::Quality()); }

// The row "High_75p" belongs to the family High. The rows UltraLow and EditorTools belong to none, and count as All, the lowest
// one.
static QualityEnabled::Quality FamilyOf(const DQuality& row) {
  const std::string family = row.id.substr(0, row.id.find('_'));
  return EnumNames<QualityEnabled::Quality>::Find(family).value_or(QualityEnabled::Quality::All);
}

void QualityEnabled::UpdateForQuality(Row<DQuality> row) {
  object->SetActive(!row || m_MinQuality == Quality::All || FamilyOf(*row) >= m_MinQuality);
}

}  // namespace Kovra
