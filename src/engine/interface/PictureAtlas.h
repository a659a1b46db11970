#pragma once
#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>
#include "engine/core/Geometry.h"
#include "engine/interface/LargePictures.h"
#include "engine/interface/RectPacker.h"
#include "engine/render/GpuObjects.h"

namespace engine {

struct Font;

// One texture with the pictures and characters of the interface, so that most screens need a single draw call. Each picture is
// painted when it is first drawn, in the exact size in which it is shown. Only large pictures have textures of their own.
class PictureAtlas {
 public:
  // A painted picture. Lengths are in pixels.
  struct Entry {
    int x = 0;  // its upper left corner in the atlas
    int y = 0;
    int width = 0;  // 0: there is nothing to draw
    int height = 0;

    // only for sprites
    int border = 0;           // size of the corners if the middle isn't painted; otherwise 0
    Ref<Texture> ownTexture;  // texture of a large picture, which isn't in the atlas

    // only for characters
    int left = 0;  // offset from the writing position to the picture's left edge
    int top = 0;   // offset upwards from the baseline to the picture's upper edge
  };
  using PictureSize = LargePictures::Size;
  // How a sprite is stored.
  enum class SpriteForm {
    // With as few pixels in the atlas as possible: a sprite that keeps its corners is painted without its middle, so that one entry
    // serves all sizes. Other large pictures get textures of their own.
    Compact,
    // The whole picture is painted into the atlas, however large it is. Masks need this.
    Whole
  };
  // How a character is painted. Lengths are in quarters of a pixel.
  struct GlyphForm {
    int size;   // font size
    int shift;  // shift to the right by a part of a pixel: 0 to 3
    int outline;
  };

  PictureAtlas();

  // Both return an entry for this size, and paint the picture if there is none yet.
  const Entry& EntryOf(
      const std::string& name, const Sprite& sprite, const PictureSize& shown, SpriteForm form = SpriteForm::Compact);
  const Entry& EntryOf(const Font& font, uint32_t glyph, const GlyphForm& form);
  // Returns the texture coordinates of a point in the picture. fraction: from its top left
  static Vector2 TextureCoordinates(const Entry& entry, Vector2 fraction);
  // Texture coordinates are for the maximum height, so that meshes stay valid when the texture grows. The texture may still be
  // lower, so the shader multiplies them by TextureScale.
  Vector2 TextureScale() const { return {1, float(size) / float(currentHeight)}; }
  unsigned TextureName() const { return texture; }  // OpenGL's name of the texture; 0 once the OpenGL context is lost

  void Reserve();                          // allocates room for a screen full of pictures
  void Clear();                            // pictures that are still in use will be painted again
  void ClearIfNearlyFull();                // clears it if two thirds are in use; to be called while few pictures are visible
  int Version() const { return version; }  // changes when the atlas is cleared: then meshes have to be rebuilt
  bool IsFull() const { return isFull; }   // a picture didn't fit, and is invisible until the atlas is cleared

 private:
  void Grow();
  Entry Add(int width, int height, const std::vector<uint32_t>& pixels);

  static constexpr int size = 4096;                // width and maximum height of the texture, pixels
  static constexpr int preparedHeight = size / 4;  // height that menus need
  int currentHeight = 0;
  int version = 0;
  bool isFull = false;
  GlObject texture;
  RectPacker packer{size, size};

  std::unordered_map<std::string, Entry> sprites;  // by name, form and size
  std::unordered_map<uint64_t, Entry> glyphs;      // by font, glyph and form
  LargePictures largePictures;                     // have their own textures, which remain when the atlas is cleared
};

}  // namespace engine
