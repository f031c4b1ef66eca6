return { text = 'Mirabel invites you to join the team.', yes = 'Join' }
