// The gallery: every piece of the toolkit in all its states, page after page, to be looked at and tried out.
// Only tests and `build/play` can open it: `open mode_gallery {"page": 2}`.
#pragma once

void registerGallery();
