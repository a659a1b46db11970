/*
 * Fills one row with the name, color, rank and picture of a racer. The Bind overload decides the
 * source: a car's row gets its rank later, when the rank list calls UpdateRank, while a
 * leaderboard entry brings its own rank. Both overloads end in Show for the name and request the
 * picture through a callback, which may come at any later time, so SetAvatarImage has to cope with
 * a row that is gone.
 */
#include "ui/hud/gauges/HUDRankListItem.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/GameEnd.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/UserData.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/UIColors.h"
#include "toolkit/widgets/DynamicTextHandler.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

namespace UI {

REGISTER(HUDRankListItem);

void HUDRankListItem::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_PlayerName);
  FIELD(m_RacePositionText);
  OPTIONAL(m_AvatarImage);
}

void HUDRankListItem::Bind(Car car) {
  mCar = car;
  // No real rank is -1, so the first UpdateRank after binding writes the text even if the row had
  // the same rank before.
  mRank = -1;
  if (car->ghost) car->ghost->LoadAvatar(To<&HUDRankListItem::SetAvatarImage>(this));
  if (car->IsPlayer) SetAsPlayer(/*entry=*/nullptr);
  else SetAsRaceOpponent();
}

void HUDRankListItem::Bind(Entry entry) {
  if (!entry) return;
  mRank = -1;
  entry->GetAvatar(To<&HUDRankListItem::SetAvatarImage>(this));
  if (entry->UserID() == Storage::User().UserID()) SetAsPlayer(entry);
  else SetAsLeaderboardOpponent(entry);
}

void HUDRankListItem::Show(const std::string& name, Color color) {
  m_PlayerName->SetText(name);
  m_PlayerName->SetColor(color);
  m_RacePositionText->SetColor(color);
}

// The leaderboard of a daily challenge lists distances instead of names.
static std::string DistanceOrName(const HUDRankListItem::Entry& entry, const std::string& name) {
  // In a race the entry is null and the name is shown; so it is for an entry whose score is still
  // 0.
  return entry && entry->Score() > 0 ? StringHelpers::FormatDistance(float(entry->Score())) : name;
}

void HUDRankListItem::SetAsPlayer(Entry entry) {
  Show(DistanceOrName(entry, UICopy::GameEnd_You()->copy()), UIColors::HUD_Yellow);
  if (entry) UpdateRank(entry->Rank(), Redraw::Always);
}

void HUDRankListItem::SetAsRaceOpponent() { Show(mCar->ghost ? mCar->ghost->userName : "UNKNOWN RACER", UIColors::Font_White); }

void HUDRankListItem::SetAsLeaderboardOpponent(Entry entry) {
  Show(DistanceOrName(entry, entry->UserName()), UIColors::Font_White);
  UpdateRank(entry->Rank(), Redraw::Always);
}

void HUDRankListItem::UpdateRank(int rank, Redraw redraw) {
  if (mRank == rank && redraw == Redraw::IfChanged) return;
  mRank = rank;
  m_RacePositionText->SetText(std::to_string(rank));
}

// The picture may arrive after the row was removed.
void HUDRankListItem::SetAvatarImage(Ref<Texture> texture, bool isResource) {
  // A resource texture that can't be shown is unloaded right here, since no row keeps it for
  // AtDestruction to release.
  if (!IsDestroyed() && m_AvatarImage) {
    m_AvatarImage->SetTexture(texture);
    isAvatarResource = isResource;
  } else if (isResource) Assets::UnloadResourcesTexture(texture);
}

void HUDRankListItem::AtDestruction() {
  // The flag is set only together with a texture in m_AvatarImage; other textures are not unloaded
  // by the row.
  if (isAvatarResource) Assets::UnloadResourcesTexture(m_AvatarImage);
}

}  // namespace UI
