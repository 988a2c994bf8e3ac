// Orders: what a tester may change on the running server. No client can send them.
//
//   {"order":"player","set":{"money":5000}}      members of Player; "mid" names the account, else the newest
//   {"order":"newcomers","set":{"story":10000}}  the same for all who come new from now on
//   {"order":"give","no":26010001,"qty":5}       an item or a piece of equipment
//   {"order":"hero","no":10003}                  a hero joins; a strong one with "lv" and, in place of "no",
//                                                "wears":"10003-30401-1030303-2030204", "promotions",
//                                                "evolutions" (sheets.h)
//   {"order":"present","type":"money","qty":100,"count":3}    into the box; "no" for an item
//   {"order":"merchant","for":600}               the merchant comes for so many seconds, an hour at most
//   {"order":"store","next":"failed"}            how the platform's store ends its next purchase; also:
//                                                cancelled, revoked, refunded, unpaid, silent (the device
//                                                hears of it at its next start), twice, another (one of
//                                                another pack comes first)
//   {"order":"store","after":5000}               the next purchase is told so many ms later
//   {"order":"store","pay":true}                 whatever was unpaid is paid now
//   {"order":"store","products":"silent"}        tells no products; "rejected": knows none; "": as usual
//   {"order":"store","forbidden":true}           the device may buy nothing, from its next start on
//   {"order":"tests"}                            lets developers grant themselves things (scripts/debug.cpp)
//   {"order":"room"}                             tells the number of the newest party
//   {"order":"clock","ahead":86400}              moves the clock by so many seconds
//   {"order":"seed","seed":1}                    draws that repeat
//   {"order":"fail","requests":10,"status":0}    see LocalServer::Fault; text, only, carriedOut, delay
#pragma once

#include "localserver/world.h"

namespace localserver {

Value carryOut(World& world, const Value& order);

}  // namespace localserver
