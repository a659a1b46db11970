#pragma once

// Returns the index within a ring of `count` elements: after the last comes the first, and -1 is the last. 0 for an empty ring.
inline int WrapIndex(int index, int count) { return count > 0 ? (index % count + count) % count : 0; }
