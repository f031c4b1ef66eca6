-- Limits for players, which the servers check, too: Limit 'CraftingSeconds'. They are in rules/limits.json.

return function(name) return tonumber(CS.DBManager.Getinstance():GetResgamesettingList():GetValue(name)) end
