// How large a picture is in the layout, however fine it has been drawn.
#pragma once

#include <filesystem>
#include <utility>

namespace art {

std::pair<int, int> sizeInLayout(const std::filesystem::path& picture);

}  // namespace art
