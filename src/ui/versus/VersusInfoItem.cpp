/*
 * Fills a driver's card with name, car and country, starts its marquee, and then requests the
 * avatar, which arrives through a callback that may run after the card is gone.
 */
#include "ui/versus/VersusInfoItem.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/GameEnd.h"
#include "game/meta/events/OpponentData.h"
#include "game/profile/UserData.h"

using namespace engine;

REGISTER(VersusInfoItem);

void VersusInfoItem::ShowOpponent(const OpponentLeaderboardData& opponent) {
  SetOpponentInfo(opponent.UserName(), opponent.Car(), opponent.CarPI(), opponent.CountryCode());
  StartMarqueeText();
  opponent.GetAvatar(To<&VersusInfoItem::OnAvatarLoaded>(this));
}

void VersusInfoItem::ShowPlayer(UserCarData& car) {
  // The player's card shows a text from the copy sheet in place of a user name.
  SetInfo(UICopy::GameEnd_You()->copy(), car, Storage::User().CountryCode());
  StartMarqueeText();
  Storage::User().GetProfileAvatar(To<&VersusInfoItem::OnAvatarLoaded>(this));
}

void VersusInfoItem::OnAvatarLoaded(Ref<Texture> texture, bool) {
  if (!IsDestroyed()) SetAvatarTexture(texture);  // the player may have left the hall meanwhile
}
