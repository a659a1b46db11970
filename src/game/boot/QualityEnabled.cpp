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

static QualityEnabled::Quality FamilyOf(const DQuality& row) {
  for (auto& [name, value] : EnumNames<QualityEnabled::Quality>::All())
    if (row.id.starts_with(name)) return QualityEnabled::Quality(value);
  return QualityEnabled::Quality::All;  // the developers' own row belongs to no family
}

void QualityEnabled::UpdateForQuality(Row<DQuality> row) {
  object->SetActive(!row || m_MinQuality == Quality::All || FamilyOf(*row) >= m_MinQuality);
}

}  // namespace Kovra
