// Versions for a single server kept the player's tables in a folder "localdb" and his settings under plain
// names. The first login after the update brings over what the server could not tell again.
#pragma once

void migrateOldLayout();

// Later ones kept downloads among the device's own files. Before anything is looked for, they get their
// folder.
void setDownloadsApart();
