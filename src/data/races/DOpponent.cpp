/*
 * Loads an opponent's pictures by the names in its row, either returned or put into a given image,
 * and draws random opponents from the Opponent sheet.
 */
#include "data/races/DOpponent.h"
#include "boot/Assets.h"
#include "boot/ResourceDirectory.h"
#include "core/RandomNorv.h"
#include "data/sheets/gameplay/Opponent.h"

engine::Ref<engine::Texture> DOpponentCharacter::GetAvatar() const {
  return Assets::LoadTexture(ResourceDirectory::uiOpponentAvatars, avatarImage);
}
engine::Ref<engine::Texture> DOpponentCharacter::GetTakedownIcon() const {
  return Assets::LoadTexture(ResourceDirectory::uiTakedownTargetIcons, takedownHUDIcon);
}

void DOpponentCharacter::AvatarAsyncAsync(engine::Ref<engine::RawImage> image) const {
  Assets::LoadTextureAsync(ResourceDirectory::uiOpponentAvatars, avatarImage, image);
}

std::vector<std::string> DOpponent::GetRandomOpponents(int opponentCount) {
  std::vector<Row<DOpponent>> candidates;
  for (Row<DOpponent> row : Data_Gameplay::Opponent().ToArray())
    if (row->validRandomOpponent) candidates.push_back(row);
  std::vector<std::string> ids;
  // Ends early when the candidates run out: 5 wanted of 3 gives 3 ids. The cast keeps the
  // comparison signed, so a negative count gives none.
  while (int(ids.size()) < opponentCount && !candidates.empty()) {
    const int pick = RandomNorv::Range(0, int(candidates.size()), true);
    ids.push_back(candidates[pick]->id);
    // Taken out once drawn, so no row is picked twice.
    candidates.erase(candidates.begin() + pick);
  }
  return ids;
}
