// Invites others: hands a text and the link to the store to the system's share sheet.
#pragma once

#include <string>

void showPopupSocial(const std::string& message = "みんなで冒険しよう！");
