return { 60, 80, 70 }
