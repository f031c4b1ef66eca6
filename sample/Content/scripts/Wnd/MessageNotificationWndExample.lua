return { icon = 'ui://Common/mark-star', title = 'Woodcutter', note = 'Achieved' }
