#pragma once

// Terminates each cell in the compiled text of a data sheet. The generator writes it, and SheetBase reads it.
inline constexpr char cellEnd = '\x1f';
