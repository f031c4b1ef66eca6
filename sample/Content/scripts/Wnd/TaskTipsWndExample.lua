return { title = 'Land of your own', note = 'New quest' }
