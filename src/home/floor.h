// The screens of the home: so far the home itself.
#pragma once

void registerHomeViews();
