#pragma once
#include <algorithm>
#include <cstdint>
#include <vector>
#include "engine/interface/ElementMesh.h"
#include "engine/render/GpuObjects.h"
#include "engine/render/Material.h"

namespace engine {

// A mask with a picture in the painter's atlas, whose alpha is the visibility.
struct SoftMask {
  Affine toTexture;  // converts painted pixels to texture coordinates
  Box area;          // where the picture is in the atlas, in texture coordinates; empty: no mask
  bool IsActive() const { return area.max.x > 0; }
  bool operator==(const SoftMask&) const = default;
};

// How elements are drawn; successive ones with equal values share a draw call.
struct DrawState {
  Ref<Texture> texture;    // null: the painter's own texture, with all pictures and characters
  Ref<Material> material;  // null: the default shader
  SoftMask softMask;
  bool operator==(const DrawState&) const = default;
};

// The triangles of all elements of a canvas. The canvas rebuilds the painting when something has changed: Begin, then Add for each
// element. Only changed elements are copied and uploaded.
class Painting {
 public:
  void Begin() {
    elements.resize(nextElement);  // nextElement is still the number of elements added last time; the others are gone
    nextElement = nextVertex = nextIndex = 0;
    batches.clear();
  }
  void Add(const ElementMesh& element, const DrawState& drawState);
  bool IsUploaded() const { return vertexArray || batches.empty(); }
  // Areas that look different from when the painting was last shown, because of elements, textures or materials: see Overlay.
  std::vector<Box> ChangedAreas() const;
  void MarkShown() { shownAppearances = Appearances(); }  // call this when the painting is shown

 private:
  friend class Painter;
  struct Batch {  // triangles that share a draw call
    DrawState drawState;
    size_t begin;  // where the batch begins in `indices`
    size_t end;
    bool canUsePlainShader = true;  // none of its elements is rotated, clipped or masked, so a cheaper shader suffices
  };
  struct StoredElement {  // where the triangles of an element are, and from which version of its mesh
    uint64_t version;     // version of the element's mesh
    size_t firstVertex;
    size_t firstIndex;
    bool operator==(const StoredElement&) const = default;
  };
  struct Appearance {  // what an element looks like
    uint64_t hash;     // hash of the element's mesh and draw state
    Box bounds;
  };
  struct DirtyRange {  // part of a buffer that has to be uploaded; empty at first
    size_t begin = SIZE_MAX;
    size_t end = 0;
    void Add(size_t from, size_t to) {
      begin = std::min(begin, from);
      end = std::max(end, to);
    }
  };
  void CopyTriangles(const ElementMesh& element);
  std::vector<Appearance> Appearances() const;
  void Upload();

  std::vector<ElementVertex> vertices;  // `vertices` and `indices` may be longer than the part in use
  std::vector<uint32_t> indices;
  std::vector<Batch> batches;
  std::vector<StoredElement> elements;
  std::vector<Box> bounds;                   // box around each element; Add makes it as long as `elements`
  std::vector<Appearance> shownAppearances;  // of the elements as last shown

  // where the next element will be added
  size_t nextElement = 0;
  size_t nextVertex = 0;
  size_t nextIndex = 0;

  // ---- on the graphics card
  DirtyRange dirtyVertices;
  DirtyRange dirtyIndices;
  GlObject vertexArray;
  GlObject vertexBuffer;
  GlObject indexBuffer;
  size_t vertexRoom = 0;  // number of vertices for which the buffer on the card has room
  size_t indexRoom = 0;   // number of indices for which the buffer on the card has room
};

}  // namespace engine
