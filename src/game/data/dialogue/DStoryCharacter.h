#pragma once
#include <string>
#include <string_view>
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

  std::string badge;       // image of the character's emblem, for full-screen conversations
  std::string badgeBlack;  // the same in black, for panels

  // moment: end of the image's name, "_Talks" or "_Blinks"; "": the face at rest.
  engine::Ref<engine::Texture> GetCharacterImage(eMood mood = eMood::Calm, std::string_view moment = "") const;
  void GetCharacterImageAsync(engine::Ref<engine::RawImage> image) const;  // shows the calm face
  // characterId: "" hides the image. The caller releases the image's former texture.
  static void LoadCharacterToRawImage(
      engine::Ref<engine::RawImage> image, const std::string& characterId, eMood mood = eMood::Calm);
  static engine::Ref<engine::Texture> GetBackgroundImage(const std::string& background);  // behind the character
  // Returns the position of the image: "offset": [x, y] in CharacterImageMetaData/<id>_<context>.json, or 0, 0 without that file.
  // context: name of the place where the image is shown.
  engine::Vector2 GetCharacterImageOffset(const std::string& context) const;

  // ---- not called by the game yet
  static void GetBackgroundImageAsync(const std::string& background, engine::Ref<engine::RawImage> image);
};
