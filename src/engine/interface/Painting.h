#pragma once
#include <cstdint>
#include <vector>
#include "engine/interface/ElementMesh.h"
#include "engine/render/GpuObjects.h"
#include "engine/render/Material.h"

namespace engine {

// A picture in the atlas that limits what is visible: elements are as opaque as the picture.
struct SoftMask {
  Affine toTexture;  // converts painted pixels to texture coordinates
  Box area;          // where the picture is in the atlas, in texture coordinates; empty: no mask
  bool IsActive() const { return area.max.x > 0; }
  bool operator==(const SoftMask&) const = default;
};

// How elements are drawn. Successive elements with equal values share a draw call.
struct DrawState {
  Ref<Texture> texture;    // null: the atlas with all pictures and characters
  Ref<Material> material;  // null: the default shader
  SoftMask softMask;
  bool operator==(const DrawState&) const = default;
};

// The triangles of all elements of a canvas, in memory and on the graphics card. The canvas rebuilds the painting when something
// has
// changed: Begin, then Add for each element. Only changed elements are copied and uploaded.
class Painting {
 public:
  void Begin();
  void Add(const ElementMesh& element, const DrawState& drawState);
  // False until it is first drawn, and after the OpenGL context was lost. An empty painting needs no upload.
  bool IsUploaded() const { return vertexArray || batches.empty(); }

  // Areas that look different from when the painting was last shown, because of elements, textures or materials: see Overlay.
  std::vector<Box> ChangedAreas() const;
  void MarkShown() { shownAppearances = Appearances(); }  // call this when the painting is shown

 private:
  friend class CanvasRenderer;  // uploads and draws the batches

  struct Batch {  // triangles that share a draw call
    DrawState drawState;
    size_t begin;  // where the batch begins in `indices`
    size_t end;
    bool canUsePlainShader = true;  // none of its elements is rotated, clipped or masked, so a cheaper shader suffices
  };
  struct StoredElement {  // an element whose triangles are in `vertices` and `indices`
    uint64_t version;     // version of its mesh
    size_t firstVertex;
    size_t firstIndex;
    Box visibleBounds;  // pixels
  };
  struct Appearance {  // what an element looks like
    uint64_t hash;     // hash of the element's mesh and draw state
    Box bounds;
  };
  // A list with a copy on the graphics card, to which only changed items are sent.
  template <class T> struct UploadedList {
    std::vector<T> items;            // may be longer than the part in use
    size_t changedBegin = SIZE_MAX;  // the items from changedBegin to changedEnd have to be sent; at first there are none
    size_t changedEnd = 0;
    GlObject buffer;
    size_t room = 0;  // number of items that the buffer can hold
    void MarkChanged(size_t begin, size_t end);
    void Upload(unsigned target);  // target: as for glBindBuffer
  };

  void CopyTriangles(const ElementMesh& element);
  std::vector<Appearance> Appearances() const;
  void Upload();

  std::vector<Batch> batches;
  std::vector<StoredElement> elements;  // may be longer than the part in use
  UploadedList<ElementVertex> vertices;
  UploadedList<uint32_t> indices;
  GlObject vertexArray;

  // Numbers of elements, vertices and indices that were added since Begin
  size_t elementCount = 0;
  size_t vertexCount = 0;
  size_t indexCount = 0;

  std::vector<Appearance> shownAppearances;  // of the elements as last shown
};

}  // namespace engine
