// What the C library does with memory that the program has freed.
#pragma once

namespace zrv {

// Software renderers allocate megabytes for each frame. Left to itself the library gives them back to the
// system every time, and the next frame waits for the system to clear them again: half of all time.
void keep_freed_memory();

// Gives back what is free now, once. After loading, that is a tenth of all memory.
void return_freed_memory();

}  // namespace zrv
