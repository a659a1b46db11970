#pragma once
#include <string>
#include "engine/core/EnumNames.h"
#include "engine/core/Maths.h"
#include "game/data/DCopy.h"

namespace engine {
class RawImage;
class Texture;
}  // namespace engine

// A character of the story. Its text has the parts name|role.
class DStoryCharacter : public DCopy {
 public:
  ENUM_IN_CLASS(eMood, Calm, Glad, Sly, Grave, Startled, Asking, Sorry)
  ENUM_IN_CLASS(eMoment, Rests, Talks, Blinks)  // what the face does

  std::string badge;       // image of the character's emblem, for full-screen conversations
  std::string badgeBlack;  // the same in black, for panels

  // ---- images of the character. Functions whose names end in Async load them in the background.
  engine::Ref<engine::Texture> GetCharacterImage(eMood mood = eMood::Calm, eMoment moment = eMoment::Rests) const;
  void GetCharacterImageAsync(engine::Ref<engine::RawImage> image) const;  // shows the calm face in `image`
  // Shows the character in `image`; "" hides it. The caller releases the texture that it had before.
  static void LoadCharacterToRawImage(
      engine::Ref<engine::RawImage> image, const std::string& characterId, eMood mood = eMood::Calm);
  // Returns how far to move the image, in units of the interface. context: name of the place where it is shown. The offset is read
  // from CharacterImageMetaData/<id>_<context>.json: {"offset": [x, y]}. Without that file, it is 0, 0.
  engine::Vector2 GetCharacterImageOffset(const std::string& context) const;

  // ---- images behind the character
  static engine::Ref<engine::Texture> GetBackgroundImage(const std::string& background);

  // ---- not called by the game yet
  static void GetBackgroundImageAsync(const std::string& background, engine::Ref<engine::RawImage> image);
};
